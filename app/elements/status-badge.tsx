import type { ReactNode } from 'react'
import './status-badge.css'
import './text.css'

interface SimpleStatusBadgeProps {
  /** Whether what it says is as it should be. */
  positive: boolean
  children: ReactNode
}

/** A few words on how something is. */
export function SimpleStatusBadge({ positive, children }: SimpleStatusBadgeProps) {
  return (
    <span className="simple-status-badge" data-positive={positive}>
      <span>{children}</span>
    </span>
  )
}
