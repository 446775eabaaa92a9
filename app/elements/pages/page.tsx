import type { ReactNode } from 'react'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { Scaffold, type ScaffoldProps } from './scaffold.tsx'
import '../text.css'
import './page.css'

/** A `Scaffold` around a `SimplePageBody`. */
export function SimplePage({ children, ...frame }: ScaffoldProps) {
  return (
    <Scaffold {...frame}>
      <SimplePageBody>{children}</SimplePageBody>
    </Scaffold>
  )
}

/** One column that scrolls. A `SimpleHalf` in it stands beside the next one where there is room for both. */
export function SimplePageBody({ children }: { children: ReactNode }) {
  return (
    <main className="simple-page">
      <div className="column">{children}</div>
    </main>
  )
}

export function SimpleHalf({ children }: { children: ReactNode }) {
  return (
    <div className="half" ref={keepFocusWithin}>
      {children}
    </div>
  )
}
