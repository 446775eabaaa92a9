import type { ReactNode } from 'react'
import { SimpleScaffold, type SimpleScaffoldProps } from './scaffold.tsx'
import './page.css'
import '../text.css'

/** A page of one column that scrolls. A `SimpleHalf` in it stands beside the next one where there is room for both. */
export function SimplePage({ children, ...frame }: SimpleScaffoldProps) {
  return (
    <SimpleScaffold {...frame}>
      <main className="simple-page">
        <div className="column">{children}</div>
      </main>
    </SimpleScaffold>
  )
}

export function SimpleHalf({ children }: { children: ReactNode }) {
  return <div className="half">{children}</div>
}
