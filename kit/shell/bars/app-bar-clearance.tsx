import type { ReactNode } from 'react'
import '../insets.css'
import '../page-area.css'
import './app-bar-clearance.css'

/** Keeps something that does not scroll, such as a web page, below the app bar. */
export function AppBarClearance({ children }: { children: ReactNode }) {
  return (
    <div className="app-bar-clearance">
      <div className="page-area insets">{children}</div>
    </div>
  )
}
