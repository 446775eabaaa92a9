import type { ReactNode } from 'react'
import { LiquidGlass } from '../../glass/liquid-glass.tsx'
import { ChromeScope } from '../chrome-scope.tsx'
import { BarItemPresence } from './bar-item-presence.tsx'
import '../insets.css'
import '../page-area.css'
import './floating-foot-bar.css'

interface FloatingFootBarProps {
  /** The actions for the content, in one row. */
  bar: ReactNode
  children: ReactNode
}

/** A pill-shaped bar that floats over the end of its content, which can be scrolled clear of it. */
export function FloatingFootBar({ bar, children }: FloatingFootBarProps) {
  return (
    <div className="floating-foot-bar">
      <div className="page-area insets">{children}</div>
      <ChromeScope>
        <BarItemPresence kind="foot" className="pill-place">
          <div className="pill">
            <LiquidGlass style="pill" />
            {bar}
          </div>
        </BarItemPresence>
      </ChromeScope>
    </div>
  )
}
