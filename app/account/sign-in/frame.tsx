import type { ReactNode, TouchEvent } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { BrandLogo } from '../../elements/icons/brand-logo.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import './frame.css'

interface PlatformAuthLayoutProps {
  /** The page's title, if it differs from the title above the form. */
  pageTitle?: string
  title: string
  subtitle: string
  children: ReactNode
}

/** The layout of the sign-in pages: a form and, if there is room, the brand beside it. */
export function PlatformAuthLayout(props: PlatformAuthLayoutProps) {
  const { title, pageTitle = title, subtitle, children } = props
  const texts = useAppLocalizations()
  return (
    <Scaffold
      titleView={
        <span role="img" aria-label={pageTitle}>
          <PlatformAuthBrand />
        </span>
      }
    >
      <main className="auth-layout" onTouchMove={dismissKeyboard}>
        <div>
          <Card passive className="brand-card" radius={28} aria-hidden="true">
            <PlatformAuthBrand />
            <div>
              <BrandLogo size={88} />
              <strong>{texts.platformAuthTagline}</strong>
              <p>{texts.platformLoginRequired}</p>
            </div>
          </Card>
          <div className="auth-column" ref={keepFocusWithin}>
            <h2>{title}</h2>
            <p>{subtitle}</p>
            {children}
          </div>
        </div>
      </main>
    </Scaffold>
  )
}

/** Closes the on-screen keyboard when the page is dragged, but not for a drag within a field or its suggestions. */
function dismissKeyboard({ target }: TouchEvent): void {
  if ((target as Element).closest('.auth-field, .email-field')) return
  document.activeElement?.closest<HTMLElement>('.auth-column')?.focus({ preventScroll: true })
}

function PlatformAuthBrand() {
  return (
    <span className="auth-brand">
      <BrandLogo size={28} />
      {useAppLocalizations().brandName}
    </span>
  )
}

/** The class of the main buttons of the sign-in pages. */
export const platformAuthButtonStyle = 'auth-button'
