import type { ReactNode } from 'react'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { formatStoreOrderPrice } from '../records/money.ts'
import type { PlatformOrderQuote } from '../records/quote.ts'
import { bottomLine, breakdown, type Standing } from './amounts.ts'
import { PaymentDetail } from './detail.tsx'

interface StorePaymentSummaryProps {
  quote: PlatformOrderQuote
  /** The fee of the payment method, in cents. */
  fee: number
  standing: Standing
  /** Whether to show all deductions from the price, instead of the balance only. */
  showBreakdown: boolean
  /** Whether the former plan's remaining value has been added to the balance. */
  creditSettled: boolean
  /** Further `PaymentDetail`s, before the fee. */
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
