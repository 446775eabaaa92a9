import type { ReactNode, TouchEvent } from 'react'
import { Card } from '../../../kit/controls/card.tsx'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { BrandLogo } from '../../elements/icons/brand-logo.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import './frame.css'

interface PlatformAuthLayoutProps {
  /** Of the page, where that differs from the title above its form. */
  pageTitle?: string
  title: string
  subtitle: string
  children: ReactNode
}

/** A page on which people come to their account: a form, and beside it the brand where there is room. */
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

/** Whoever drags the page wants to see it. Within a field the finger moves the caret, or the suggestions. */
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

/** The class of the main buttons of these pages. */
export const platformAuthButtonStyle = 'auth-button'
