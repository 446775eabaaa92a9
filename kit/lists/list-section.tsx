import type { ReactNode } from 'react'
import { SurfaceScope, useRaisedSurfaceLevel } from '../theme/surface-scope.tsx'
import './list-section.css'

interface ListSectionProps {
  title?: string
  footer?: ReactNode
  /** Its rows. */
  children: ReactNode
}

/** A group of rows with a title above and a footer below. Without rows, nothing of it shows. */
export function ListSection({ title, footer, children }: ListSectionProps) {
  return (
    <section className="list-section">
      {title ? <h2>{title}</h2> : <div className="list-section-gap" />}
      <ListGroup>{children}</ListGroup>
      {footer && <p>{footer}</p>}
    </section>
  )
}

/** Rows on one card, with a line between each two. */
export function ListGroup({ children }: { children: ReactNode }) {
  return (
    <SurfaceScope level={useRaisedSurfaceLevel()}>
      <div className="list-group">{children}</div>
    </SurfaceScope>
  )
}
