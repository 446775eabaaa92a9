import type { ReactNode } from 'react'
import './status-badge.css'
import './text.css'

interface SimpleStatusBadgeProps {
  /** Whether the status is good, which decides on the colour. */
  positive: boolean
  children: ReactNode
}

/** A short label for a status. */
export function SimpleStatusBadge({ positive, children }: SimpleStatusBadgeProps) {
  return (
    <span className="simple-status-badge" data-positive={positive}>
      <span>{children}</span>
    </span>
  )
}
