import type { ReactNode } from 'react'
import './floating-header.css'

interface FloatingHeaderProps {
  /** How many pixels the gradient reaches below the bar. */
  overhang: number
  children: ReactNode
}

/** A bar over scrolling content, which fades into the colour of the page below it. */
export function FloatingHeader({ overhang, children }: FloatingHeaderProps) {
  return (
    <div className="floating-header" style={{ '--overhang': `${overhang}px` }}>
      {children}
    </div>
  )
}
