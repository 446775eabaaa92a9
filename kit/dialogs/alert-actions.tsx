import type { ReactNode } from 'react'
import './alert-actions.css'

interface AlertActionsProps {
  destructive?: boolean
  /** Text buttons. */
  children: ReactNode
}

/** The buttons of an alert, side by side where two of them fit. The last one confirms. */
export function AlertActions({ destructive = false, children }: AlertActionsProps) {
  return (
    <div className="alert-actions" data-destructive={destructive}>
      {children}
    </div>
  )
}
