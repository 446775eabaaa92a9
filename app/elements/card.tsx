import type { ReactNode } from 'react'
import { SurfaceScope } from '../../kit/theme/surface-scope.tsx'
import './card.css'

/** A few words that stand out from the page, and perhaps a button. */
export function SimpleCard({ children }: { children: ReactNode }) {
  return (
    <SurfaceScope level="card">
      <div className="simple-card">{children}</div>
    </SurfaceScope>
  )
}
