import type { ReactNode } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import './card.css'

interface BillCardProps {
  title: string
  badge?: string
  /** Shown right below the title. */
  caption?: ReactNode
  children: ReactNode
}

/** A card with an order's title, such as the plan, and its details. */
export function BillCard({ title, badge, caption, children }: BillCardProps) {
  return (
    <Card passive radius={24} className="bill-card" role="group" aria-label={title}>
      <header>
        <h2>{title}</h2>
        {badge && <span className="badge">{badge}</span>}
        {caption && <p>{caption}</p>}
      </header>
      {children}
    </Card>
  )
}
