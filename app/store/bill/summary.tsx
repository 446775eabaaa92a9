import type { ReactNode } from 'react'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { formatStoreOrderPrice } from '../records/money.ts'
import type { PlatformOrderQuote } from '../records/quote.ts'
import { bottomLine, breakdown, type Standing } from './amounts.ts'
import { PaymentDetail } from './detail.tsx'

interface StorePaymentSummaryProps {
  quote: PlatformOrderQuote
  /** Of the payment method, in cents. */
  fee: number
  standing: Standing
  /** Without it, only the balance is told of all that was taken off. */
  showBreakdown: boolean
  /** Whether what is left of the former plan is in the balance by now. */
  creditSettled: boolean
  /** More lines, before that of the fee. */
  children?: ReactNode
}

/** The amounts of an order, for a `BillCard`. */
export function StorePaymentSummary(props: StorePaymentSummaryProps) {
  const { quote, fee, standing, showBreakdown, creditSettled, children } = props
  const texts = useAppLocalizations()
  const [label, amount] = bottomLine(quote, fee, standing, texts)
  return (
    <>
      <dl>
        {showBreakdown
          ? breakdown(quote, standing, texts).map(([label, amount]) => (
              <PaymentDetail key={label} label={label}>
                {amount}
              </PaymentDetail>
            ))
          : quote.balanceAmount > 0 && (
              <PaymentDetail label={texts.storeBalanceDeducted}>
                {formatStoreOrderPrice(quote.balanceAmount)}
              </PaymentDetail>
            )}
      </dl>
      {showBreakdown && quote.surplusCredit > 0 && standing !== 'void' && (
        <small className="note">
          {creditSettled ? texts.storeCreditRemainderDone : texts.storeCreditRemainderHint}
        </small>
      )}
      <dl>
        {children}
        {fee > 0 && (
          <PaymentDetail label={texts.storeHandlingFee}>{formatStoreOrderPrice(fee)}</PaymentDetail>
        )}
      </dl>
      <p className="sum">
        <small>{label}</small> <b>{amount}</b>
      </p>
    </>
  )
}
