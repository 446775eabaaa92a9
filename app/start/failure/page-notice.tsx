/*
 * Puts a heading and optional content into the start theme, which is made without stored settings,
 * so the page can be drawn even if these couldn't be read.
 */
import type { ReactNode } from 'react'
import { Theme } from '../../../kit/theme/theme.tsx'
import { useStartTheme } from './start-theme.ts'
import './start-page.css'
import './page-notice.css'

/** A page with a short message, and optionally a button. */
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
