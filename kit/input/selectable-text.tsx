import type { ReactNode } from 'react'
import './selectable-text.css'

/** Text to copy, such as a code or an address. It can also be selected on a card or in a row. */
export function SelectableText({ children }: { children: ReactNode }) {
  return <span className="selectable-text">{children}</span>
}

/** Selectable text of several paragraphs, which one selection can span. */
export function SelectionArea({ children }: { children: ReactNode }) {
  return <div className="selectable-text">{children}</div>
}
