import type { ReactNode } from 'react'
import { useLiquidGlass } from '../../glass/scope.tsx'
import './bar-item-glyph.css'

/** Marks the glyph of a bar's button, which takes the place of the one that the former page had there. */
export function BarItemGlyph({ children }: { children: ReactNode }) {
  return (
    <span className="bar-item-glyph" data-blurs={useLiquidGlass()?.quality === 'ultra'}>
      <span className="outgoing" />
      <span className="own">{children}</span>
    </span>
  )
}
