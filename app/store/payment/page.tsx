/*
 * Builds the whole payment page from the state of one flow, which belongs to this page. The parts
 * below receive the same flow, state and offer: they call the flow, and its next state renders the
 * page again. The stage selects the main action, from the chooser through the order's card to a
 * plain button that closes the page. An order that blocks a new one opens in a second payment page
 * on top, with a flow of its own.
 */
import { useEffect, useState } from 'react'
import { moveFocus } from '../../../kit/focus/focus-moved-by-key.ts'
import { useIsObstructed } from '../../../kit/routes/covered.ts'
import { PopGuard } from '../../../kit/routes/pop-guard.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { showFormSheet } from '../../../kit/sheets/show-sheet.tsx'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { Waiting } from '../../elements/waiting.tsx'
import { useContainer, useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { StorePaymentBody } from '../bill/body.tsx'
import { StorePaymentButton } from '../bill/button.tsx'
import { StoreOrderCountdown } from '../bill/countdown.tsx'
import { BlockingOrderCard } from './blocking-order.tsx'
import { Chooser, ConfirmationFooter } from './chooser.tsx'
import { type Purchase, paymentFlowProvider } from './flow.ts'
import { StorePaymentNotice } from './notice.tsx'
import { OrderCard } from './order-card.tsx'
import { OrderSummary } from './order-summary.tsx'
import { StorePaymentProgress } from './progress.tsx'
import { isUnpaid, mustStay } from './state.ts'
import { useStatusDialog } from './status-dialog.tsx'

/** The payment page, which accompanies an order from its price to the active plan. */
export function StorePaymentPage(wanted: Purchase) {
  const texts = useAppLocalizations()
  const { route } = useRoute()
  // The initializer runs once per mounted page. A provider made on each render would start the
  // payment over, so later changes of `wanted` have no effect on it.
  const [provider] = useState(() => paymentFlowProvider(wanted))
  const state = useProvider(provider)
  const flow = useContainer().notifier(provider)
  useStatusDialog(provider)
  const isObstructed = useIsObstructed()
  // There is no dependency list on purpose: any render may remove the focused button. While an
  // action runs or something covers the page, the focus is left alone.
  useEffect(() => {
    if (!state.busy && !isObstructed) focusOnNextStep()
  })

  const { stage, tradeNo, order, blockingOrder, message, loading } = state
  const payment = { flow, state, offer: order ?? wanted }
  // True until the order is placed, and only on a page that was opened without one. With the trade
  // number, the title changes and the confirmation footer goes away.
  const isNew = tradeNo === null && wanted.tradeNo === undefined
  // The blocking order may be paid or cancelled in the sheet, so this page's own purchase is
  // prepared again once the sheet closes.
  const view = async ({ plan, period, tradeNo }: Purchase) => {
    await showFormSheet(route.navigator, () => <StorePaymentPage {...{ plan, period, tradeNo }} />)
    await flow.prepare()
  }
  // A page for an existing order also begins in `choosing`, while it loads, so the progress waits
  // until the stage has moved on. When the countdown ends, the service is asked for the status;
  // the page doesn't decide it by itself. The final button serves the stages with nothing left to
  // do: settled, discounted, cancelled and a changed account.
  return (
    // An order that was placed, but not checked out, would hold the balance and buy nothing.
    <PopGuard guard={mustStay(state) ? () => false : undefined}>
      <Scaffold title={isNew ? texts.storeConfirmOrder : texts.storeOrders}>
        <StorePaymentBody
          footer={isNew && stage === 'choosing' && <ConfirmationFooter {...payment} />}
        >
          {(isNew || stage !== 'choosing') && <StorePaymentProgress state={state} />}
          <OrderSummary {...payment} />
          {order && isUnpaid(state) && (
            <StoreOrderCountdown order={order} onExpired={() => void flow.checkNow()} />
          )}
          {loading && <Waiting />}
          {!loading && blockingOrder && (
            <BlockingOrderCard
              {...payment}
              order={blockingOrder}
              onView={() => view(blockingOrder)}
            />
          )}
          {stage !== 'choosing' && message !== null && (
            <InlineMessage answers level="error" message={message} />
          )}
          <StorePaymentNotice state={state} planName={payment.offer.plan.name} />
          {stage === 'choosing' ? (
            !loading && <Chooser {...payment} />
          ) : stage === 'waiting' || stage === 'processing' || stage === 'timedOut' ? (
            <OrderCard {...payment} />
          ) : stage === 'syncFailed' ? (
            <StorePaymentButton
              label={texts.storePaymentSyncRetry}
              onPressed={() => flow.retrySync()}
            />
          ) : (
            <StorePaymentButton label={texts.done} onPressed={() => route.goBack()} />
          )}
        </StorePaymentBody>
      </Scaffold>
    </PopGuard>
  )
}

/** Focuses the next step's main button, if the button of the last step has disappeared with the focus. */
function focusOnNextStep(): void {
  const body = document.activeElement
  // The container matches only if it holds the focus itself. A focused field or button inside it
  // is never interrupted.
  if (!body?.matches('.store-payment-body')) return
  // A disabled button is passed over. A later render tries again, as long as the focus is still on
  // the container.
  const next = body.querySelector<HTMLElement>('.column [data-look=primary]:enabled')
  if (next) moveFocus(next)
}
