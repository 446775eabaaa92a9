import { type ReactNode, useId } from 'react'
import { ListGroup } from '../../../kit/lists/list-section.tsx'
import './section.css'
import '../text.css'

interface SimpleSectionProps {
  title?: string
  footnote?: string
  children?: ReactNode
}

/** A card of list rows, with a title above and a footnote below. */
export function SimpleSection({ children, ...words }: SimpleSectionProps) {
  return (
    <SimpleBlock {...words}>
      <ListGroup>{children}</ListGroup>
    </SimpleBlock>
  )
}

/** Any content, with a title above and a footnote below. */
export function SimpleBlock({ title, footnote, children }: SimpleSectionProps) {
  const titleId = useId()
  return (
    <section className="simple-section" aria-labelledby={title && titleId}>
      {title && <h2 id={titleId}>{title}</h2>}
      {children}
      {footnote && <p>{footnote}</p>}
    </section>
  )
}
