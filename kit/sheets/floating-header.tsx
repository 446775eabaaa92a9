import type { ReactNode } from 'react'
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
  const style = { '--solid': solid, '--overhang': `${overhang}px` }
  return (
    <div className="floating-header" style={style}>
      {children}
    </div>
  )
}
