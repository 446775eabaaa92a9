import { type ReactNode, useLayoutEffect } from 'react'
import { useRoute } from '../../../kit/routes/route-context.ts'
import '../../elements/text.css'
import './body.css'

/** The column of a page about an order, over a footer that stays in sight. */
export function StorePaymentBody({
  footer,
  children,
}: {
  footer?: ReactNode
  children: ReactNode
}) {
  const { panel } = useRoute()
  // Most buttons here go with the stage that they end, and would take the keyboard with them.
  useLayoutEffect(() => {
    if (document.activeElement === document.body) panel.current?.focus({ preventScroll: true })
  })
  return (
    <main className="store-payment-body">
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
