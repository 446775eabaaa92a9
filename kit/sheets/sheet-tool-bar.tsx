import type { ReactNode } from 'react'
import './sheet-tool-bar.css'

/** The bar at the top of a compact sheet. Whatever can be drawn up and down shows a handle. */
export function SheetToolBar({
  showHandle,
  children,
}: {
  showHandle: boolean
  children: ReactNode
}) {
  return (
    <div className="sheet-tool-bar" data-handle={showHandle}>
      {children}
    </div>
  )
}
