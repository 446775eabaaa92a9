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

/** The width in pixels from which two `SimpleHalf`s stand side by side. page.css has the same limit. */
export const widthForHalves = 780

interface PageBodyProps {
  children: ReactNode
  /** Whether the page uses the whole width, instead of that of a phone. */
  adaptive?: boolean
  /** Whether the page has no controls. Then it is focusable itself, so that keys can scroll it. */
  onlyText?: boolean
  ref?: Ref<HTMLElement>
}

/** A scrolling column. If it is adaptive and wide enough, two `SimpleHalf`s stand side by side in it. */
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

/** Buttons that don't scroll with the page. Put it right after a `SimplePageBody` in a `page-area`. */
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
