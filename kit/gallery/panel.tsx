import type { ReactNode } from 'react'
import { SurfaceScope } from '../theme/surface-scope.tsx'
import './panel.css'

/** A card for controls to lie on, as they mostly do. */
export function Panel({ children }: { children: ReactNode }) {
  return (
    <SurfaceScope level="card">
      <div className="panel">{children}</div>
    </SurfaceScope>
  )
}

/** The states of one control, beside its name. */
export function PanelRow({ name, children }: { name: string; children: ReactNode }) {
  return (
    <div className="panel-row">
      <code>{name}</code>
      {children}
    </div>
  )
}
