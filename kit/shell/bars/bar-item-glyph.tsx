import type { ReactNode } from 'react'
import { useLiquidGlass } from '../../glass/scope.tsx'
import './bar-item-glyph.css'

/** The glyph of a bar's button. It replaces the glyph at the same place of the former page with an animation. */
export function BarItemGlyph({ children }: { children: ReactNode }) {
  return (
    <span className="bar-item-glyph" data-blurs={useLiquidGlass()?.quality === 'ultra'}>
      <span className="outgoing" />
      <span className="own">{children}</span>
    </span>
  )
}
