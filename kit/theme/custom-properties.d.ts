import 'react'

declare module 'react' {
  // What a style sheet needs to know of a component, it is told in a `style`.
  interface CSSProperties {
    [name: `--${string}`]: string | number | null | undefined
  }
}
