import type { ReactNode } from 'react'
import './selectable-text.css'

/** Something to copy, such as a code or an address. It can be selected also on a card or in a row, where nothing else can. */
export function SelectableText({ children }: { children: ReactNode }) {
  return <span className="selectable-text">{children}</span>
}

/** The same for several paragraphs, across which one selection can run. */
export function SelectionArea({ children }: { children: ReactNode }) {
  return <div className="selectable-text">{children}</div>
}
