import type { ReactNode } from 'react'
import { keepFocusWithin } from '../../../kit/focus/keep-focus-within.ts'
import '../../elements/text.css'
import './body.css'

/** The column of a page about an order, over a footer that stays in sight. */
export function StorePaymentBody({
  footer,
  onlyText,
  children,
}: {
  footer?: ReactNode
  /** Without a control in it, it takes the focus itself, so that keys can scroll it. */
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
  amount: string
  button: ReactNode
}

export function StorePaymentFooter({ label, amount, button }: StorePaymentFooterProps) {
  return (
    <footer>
      <div>
        <p aria-live="polite" aria-atomic="true">
          <small>{label}</small>
          <b>{amount}</b>
        </p>
        {button}
      </div>
    </footer>
  )
}
