import type { ReactNode } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import './card.css'

interface BillCardProps {
  title: string
  badge?: string
  /** Stands right below the title. */
  caption?: ReactNode
  children: ReactNode
}

/** What an order is for, and below that what there is to know of it. */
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
