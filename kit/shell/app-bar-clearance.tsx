import type { ReactNode } from 'react'
import './app-bar-clearance.css'

/** Keeps something that does not scroll, such as a web page, below the app bar. */
export function AppBarClearance({ children }: { children: ReactNode }) {
  return (
    <div className="app-bar-clearance">
      <div className="insets">{children}</div>
    </div>
  )
}
