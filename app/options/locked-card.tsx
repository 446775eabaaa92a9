import type { ReactNode } from 'react'
import { Card } from '../../kit/controls/card.tsx'
import { PlatformMembershipAction } from '../store/membership-action.tsx'
import './locked-card.css'

/** Explains that the plan lacks a feature, and offers the next step. */
export function LockedCard({ children }: { children: ReactNode }) {
  return (
    <Card passive radius={24} className="locked-card">
      {children}
      <PlatformMembershipAction />
    </Card>
  )
}
