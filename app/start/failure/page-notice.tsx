import type { ReactNode } from 'react'
import { Theme } from '../../../kit/theme/theme.tsx'
import { useStartTheme } from './start-theme.ts'
import './start-page.css'
import './page-notice.css'

/** A page with nothing but a calm word, and perhaps one way on. */
export function PageNotice({ title, children }: { title: string; children?: ReactNode }) {
  return (
    <Theme data={useStartTheme()}>
      <div className="surface start-page">
        <main className="page-notice">
          <h1>{title}</h1>
          {children}
        </main>
      </div>
    </Theme>
  )
}
