import type { CSSProperties, ReactNode } from 'react'
import './floating-header.css'

interface FloatingHeaderProps {
  /** How much of it, from the top, hides what scrolls below: a length in CSS. */
  solid: string
  /** How far its shade reaches below it, in pixels. */
  overhang: number
  children: ReactNode
}

/** A bar over content that scrolls away under it, into the colour of the page. */
export function FloatingHeader({ solid, overhang, children }: FloatingHeaderProps) {
  const style = { '--solid': solid, '--overhang': `${overhang}px` } as CSSProperties
  return (
    <div className="floating-header" style={style}>
      {children}
    </div>
  )
}

interface FloatingHeaderBodyProps {
  toolBar: ReactNode
  bottomBar?: ReactNode
  children: ReactNode
}

/** What a compact sheet holds, with the bars over it. The lower one stays in sight while the sheet is drawn down. */
export function FloatingHeaderBody({ toolBar, bottomBar, children }: FloatingHeaderBodyProps) {
  return (
    <div className="floating-header-body">
      {children}
      <FloatingHeader solid="50%" overhang={0}>
        {toolBar}
      </FloatingHeader>
      {bottomBar && <div className="sheet-bottom-bar">{bottomBar}</div>}
    </div>
  )
}
