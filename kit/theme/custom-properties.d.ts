import 'react'

declare module 'react' {
  // Allows custom properties in a `style`, by which components pass values to their style sheets.
  interface CSSProperties {
    [name: `--${string}`]: string | number | null | undefined
  }
}
