/*
 * Sums up what is being bought: the plan and period from the offer, the expiry and amounts from
 * the quote, and the dates and number from the order. The stage decides how much of it is shown,
 * and `standingOf` reduces stage and payment to the one word that the summary needs. Nothing is
 * changed here, except through the coupon entry, which receives the flow.
 */
import { planPeriodLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import type { Standing } from '../bill/amounts.ts'
import { BillCard } from '../bill/card.tsx'
import { OrderNumber, PaymentDate, PaymentDetail } from '../bill/detail.tsx'
import { StorePaymentSummary } from '../bill/summary.tsx'
import { storeOperationLabel } from '../labels.ts'
import type { PlatformOrderQuote } from '../records/quote.ts'
import { CouponEntry } from './coupon-entry.tsx'
import type { PaymentProps } from './props.ts'
import { fee, needsMethod, type PaymentState } from './state.ts'

/** The card with the plan, its expiry and the amounts. */
export function OrderSummary(payment: PaymentProps) {
  const texts = useAppLocalizations()
  const { state, offer } = payment
  const { stage, quote, couponCode, tradeNo, order, method } = state
  // Without a price there is nothing to show, except a coupon, which may be the reason and can be removed here.
  if (quote === null && couponCode === null) return null
  // In the other stages, such as waiting and processing, the expiry is left out and the summary is
  // told to omit its breakdown.
  const showBreakdown = ['choosing', 'settled', 'discounted', 'cancelled'].includes(stage)
  // The name stored in the order wins. The selected method stands in for it only if there is
  // something to pay and the order isn't void, so a cancelled order doesn't name a method that was
  // merely selected.
  const methodName =
    order?.paymentName ??
    (needsMethod(state) && standingOf(state) !== 'void' ? method?.name : undefined)
  // With a coupon but no quote, the card shrinks to its title, a general badge and, while
  // choosing, the coupon entry. The order's rows need a trade number as well as a quote.
  return (
    <BillCard
      title={offer.plan.name}
      badge={quote ? storeOperationLabel(quote.operation, texts) : texts.storePaymentStatusConfirm}
      caption={planPeriodLabel(offer.period, texts)}
    >
      {quote && showBreakdown && <Expiry quote={quote} />}
      {stage === 'choosing' && <CouponEntry {...payment} />}
      {quote && (
        <StorePaymentSummary
          quote={quote}
          fee={fee(state)}
          standing={standingOf(state)}
          showBreakdown={showBreakdown}
          creditSettled={stage === 'settled'}
        >
          {tradeNo !== null && (
            <>
              {methodName && (
                <PaymentDetail label={texts.storePaymentMethod}>{methodName}</PaymentDetail>
              )}
              <OrderNumber tradeNo={tradeNo} />
              <PaymentDate label={texts.storeCreatedAt} seconds={order?.createdAt} />
              <PaymentDate label={texts.storePaidAt} seconds={order?.paidAt} />
            </>
          )}
        </StorePaymentSummary>
      )}
    </BillCard>
  )
}

function Expiry({
  quote: { operation, currentExpiredAt, expiredAt },
}: {
  quote: PlatformOrderQuote
}) {
  const texts = useAppLocalizations()
  // Only a renewal shows two dates, the present expiry and the new one. For a change or any other
  // operation the new date stands alone, under its own label.
  const renews = operation === 'renewal'
  const label = renews
    ? texts.storeRenewalExpiry
    : operation === 'change'
      ? texts.storeChangeExpiry
      : texts.storeExpectedExpiry
  return (
    <dl>
      {renews && <PaymentDate label={texts.storeOriginalExpiry} seconds={currentExpiredAt} />}
      <PaymentDate label={label} seconds={expiredAt} />
    </dl>
  )
}

/**
 * The order of the checks matters: a discounted order counts as void even if its payment was
 * confirmed. The remaining stages, including `accountChanged`, go by the payment alone.
 */
function standingOf({ stage, paymentConfirmed }: PaymentState): Standing {
  if (stage === 'choosing') return 'quoted'
  if (stage === 'cancelled' || stage === 'discounted') return 'void'
  return paymentConfirmed ? 'paid' : 'unpaid'
}
