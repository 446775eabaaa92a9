import type { ReactNode } from 'react'
import { Card } from '../../kit/controls/card.tsx'
import { PlatformMembershipAction } from '../store/membership-action.tsx'
import './locked-card.css'

/** Says why the plan keeps something from a person, and offers their next step. */
export function LockedCard({ children }: { children: ReactNode }) {
  return (
    <Card passive radius={24} className="locked-card">
      {children}
      <PlatformMembershipAction />
    </Card>
  )
}
