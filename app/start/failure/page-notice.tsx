import type { ReactNode } from 'react'
import { StartPage } from '../bare-page.tsx'
import './page-notice.css'

/** A page with nothing but a calm word, and perhaps one way on. */
export function PageNotice({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <StartPage>
      <main className="page-notice">
        <h1>{title}</h1>
        {children}
      </main>
    </StartPage>
  )
}
