/*
 * Shows a single order, which is asked for by its trade number when the page opens. RequestPage
 * does the asking and covers waiting and failure, so StoreOrderDetails always has an order to lay
 * out: one card for what was bought and when, another for the amounts. The helpers below reduce
 * the order to the wording and the standing that the bill's components take.
 */
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import { planPeriodLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import type { Standing } from '../bill/amounts.ts'
import { BillCard } from '../bill/card.tsx'
import { StoreOrderCountdown } from '../bill/countdown.tsx'
import { OrderNumber, PaymentDate, PaymentDetail } from '../bill/detail.tsx'
import { StorePaymentSummary } from '../bill/summary.tsx'
import { orderStatusLabel, storeOperationLabel } from '../labels.ts'
import type { PlatformOrder } from '../records/order.ts'
import { RequestPage } from './request-page.tsx'

export function StoreOrderDetailsPage({ tradeNo }: { tradeNo: string }) {
  const texts = useAppLocalizations()
  return (
    <RequestPage
      onlyText
      title={texts.storeOrderDetails}
      ask={(purchase) => purchase.detail(tradeNo)}
    >
      {(order) => <StoreOrderDetails order={order} />}
    </RequestPage>
  )
}

/**
 * While an order is 'activating', the summary gets the standing 'paid' but not yet creditSettled,
 * which waits for 'completed'. The two props are therefore not interchangeable.
 */
function StoreOrderDetails({ order }: { order: PlatformOrder }) {
  const texts = useAppLocalizations()
  const { plan, period, quote, status } = order
  return (
    <>
      <BillCard
        title={plan.name}
        badge={storeOperationLabel(quote.operation, texts)}
        caption={
          <>
            <span>{planPeriodLabel(period, texts)}</span>
            <span className={status === 'completed' ? 'good' : undefined}>
              {orderStatusLabel(status, texts)}
            </span>
          </>
        }
      >
        <dl>
          <OrderNumber tradeNo={order.tradeNo} />
          <PaymentDate label={texts.storeCreatedAt} seconds={order.createdAt} />
          <PaymentDate label={texts.storePaidAt} seconds={order.paidAt} />
          <PaymentDetail label={texts.storePaymentMethod}>{paidWith(order, texts)}</PaymentDetail>
          <PaymentDate label={texts.storePaymentValidity} seconds={quote.expiredAt} />
        </dl>
        <StoreOrderCountdown order={order} />
      </BillCard>
      <BillCard title={texts.storeSavedAmounts}>
        <StorePaymentSummary
          quote={quote}
          fee={order.handlingAmount}
          standing={standingOf(order)}
          showBreakdown
          creditSettled={status === 'completed'}
        />
      </BillCard>
    </>
  )
}

/**
 * The method's name wins if there is one. Without it, a total above 0 gives a dash, because
 * nothing tells how it is paid. A total of 0 with a balanceAmount of 1000 reads as paid from the
 * balance, and with both at 0 as needing no payment.
 */
function paidWith({ paymentName, quote }: PlatformOrder, texts: AppLocalizations): string {
  if (paymentName !== null) return paymentName
  if (quote.totalAmount > 0) return '—'
  return quote.balanceAmount > 0 ? texts.storeBalancePayment : texts.storeNoExtraPayment
}

/**
 * An order counts as paid from 'activating' on, before the plan has arrived. Any status not named
 * here becomes 'void', and so would one that is added later.
 */
function standingOf({ status }: PlatformOrder): Standing {
  if (status === 'unpaid') return status
  return status === 'activating' || status === 'completed' ? 'paid' : 'void'
}
