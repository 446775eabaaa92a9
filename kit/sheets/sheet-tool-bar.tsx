import type { ReactNode } from 'react'
import './sheet-tool-bar.css'

/** The bar at the top of a compact sheet. Sheets that can be dragged up and down show a handle. */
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
