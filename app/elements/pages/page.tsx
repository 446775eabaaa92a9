import type { ReactNode, Ref } from 'react'
import { Cards } from './cards.tsx'
import { Scaffold, type ScaffoldProps } from './scaffold.tsx'
import '../text.css'
import './page.css'

/** A `Scaffold` around a `SimplePageBody`. */
export function SimplePage({
  adaptive,
  children,
  ...frame
}: ScaffoldProps & { adaptive?: boolean }) {
  return (
    <Scaffold {...frame}>
      <SimplePageBody adaptive={adaptive}>{children}</SimplePageBody>
    </Scaffold>
  )
}

/** From this width on, two halves stand beside each other. The style sheet says the same. */
export const widthForHalves = 780

interface PageBodyProps {
  children: ReactNode
  /** Whether it uses the width that there is, in place of a phone's. */
  adaptive?: boolean
  /** Without a control in it, it takes the focus itself, so that keys can scroll it. */
  onlyText?: boolean
  ref?: Ref<HTMLElement>
}

/** One column that scrolls. A `SimpleHalf` in an adaptive one stands beside the next one where there is room for both. */
export function SimplePageBody({ children, adaptive = false, onlyText, ref }: PageBodyProps) {
  return (
    <main
      ref={ref}
      className="simple-page"
      data-adaptive={adaptive}
      tabIndex={onlyText ? 0 : undefined}
    >
      <div className="column">{children}</div>
    </main>
  )
}

/** Buttons that stay in sight, right after a `SimplePageBody` in a `page-area`. */
export function SimplePageFooter({ children }: { children: ReactNode }) {
  return <div className="simple-page-footer">{children}</div>
}

export function SimpleHalf({ children }: { children: ReactNode }) {
  return (
    <div className="half">
      <Cards>{children}</Cards>
    </div>
  )
}
