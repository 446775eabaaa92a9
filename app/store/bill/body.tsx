import type { ReactNode } from 'react'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import { announced } from '../../../kit/status/live-region.tsx'
import '../../elements/text.css'
import './body.css'

/** The scrolling column of an order's page, with a footer that stays visible. */
export function StorePaymentBody({
  footer,
  onlyText,
  children,
}: {
  footer?: ReactNode
  /** Whether the page has no controls. Then it is focusable itself, so that keys can scroll it. */
  onlyText?: boolean
  children: ReactNode
}) {
  return (
    <main ref={keepFocusWithin} className="store-payment-body" tabIndex={onlyText ? 0 : undefined}>
      <div className="column">{children}</div>
      {footer}
    </main>
  )
}

interface StorePaymentFooterProps {
  label: string
  /** Null until it is known. */
  amount: string | null
  button: ReactNode
}

export function StorePaymentFooter({ label, amount, button }: StorePaymentFooterProps) {
  return (
    <footer>
      <div>
        <p ref={amount === null ? undefined : announced}>
          <small>{label}</small>
          <b>{amount ?? '—'}</b>
        </p>
        {button}
      </div>
    </footer>
  )
}
