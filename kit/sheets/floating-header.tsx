import type { ReactNode } from 'react'
import './floating-header.css'

interface FloatingHeaderProps {
  /** The height, from the top, that hides the content below: a CSS length. */
  solid: string
  /** How many pixels the gradient reaches below the bar. */
  overhang: number
  children: ReactNode
}

/** A bar over scrolling content, which fades into the colour of the page below it. */
export function FloatingHeader({ solid, overhang, children }: FloatingHeaderProps) {
  const style = { '--solid': solid, '--overhang': `${overhang}px` }
  return (
    <div className="floating-header" style={style}>
      {children}
    </div>
  )
}
