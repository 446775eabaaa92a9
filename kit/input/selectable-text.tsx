import type { ReactNode } from 'react'
import './selectable-text.css'

/** Something to copy, such as a code or an address. It can be selected also on a card or in a row, where nothing else can. */
export function SelectableText({ children }: { children: ReactNode }) {
  return <span className="selectable-text">{children}</span>
}
