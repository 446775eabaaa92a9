/*
 * Offers what can be done with an order that is waiting, being activated or timed out. Until the
 * payment is confirmed, the ways to pay come first, followed by a status check and the
 * cancellation. Afterwards only the check and the order's details remain. The buttons call the
 * flow, and its new state decides which of them appear next.
 */
import { Card } from '../../../kit/controls/card.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { showFormSheet } from '../../../kit/sheets/show-sheet.tsx'
import { useIsMobileView } from '../../../kit/shell/view-scope.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { QrCodeView } from '../../elements/qr/code-view.tsx'
import { reveal } from '../../elements/reveal.ts'
import { copyText } from '../../elements/sharing.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { StorePaymentButton } from '../bill/button.tsx'
import { StoreOrderDetailsPage } from '../orders/details-page.tsx'
import { ChosenMethod } from './method-row.tsx'
import type { PaymentProps } from './props.ts'
import { canStart, needsMethod, paymentCode, paymentUri } from './state.ts'
import './order-card.css'

/** The actions for an unfinished order: to pay, check or cancel it. */
export function OrderCard(payment: PaymentProps) {
  const texts = useAppLocalizations()
  const { read } = useContainer()
  const navigator = useNavigator()
  const { flow, state } = payment
  const { tradeNo, paymentConfirmed, busy, openingLink, checking, collecting } = state
  const cancel = async () => {
    const options = { title: texts.storeCancelOrder, destructive: true }
    // Nothing is sent unless the person confirms the dialog. The button gets the promise of the
    // whole exchange, including the cancellation itself.
    if (await read(dialogsProvider).showMessage(texts.storeCancelRefund, options))
      await flow.cancelOrder()
  }
  // Keeps the status check from competing with the button that moves the payment on. It is
  // secondary if there is a link to open or a checkout can be started, and primary otherwise, for
  // example when the checkout consists of a code only or the payment is confirmed.
  const hasOtherWay =
    !paymentConfirmed && (paymentUri(state) !== null || (canStart(state) && !state.checkout))
  return (
    <Card passive radius={24} className="order-card">
      {!paymentConfirmed && <WaysToPay {...payment} />}
      <StorePaymentButton
        look={hasOtherWay ? 'secondary' : 'primary'}
        label={paymentConfirmed ? texts.storePaymentActivationCheck : texts.storePaymentRefresh}
        loading={checking || collecting}
        onPressed={() => flow.checkNow()}
      />
      <div className="lesser">
        {!paymentConfirmed && (
          <StorePaymentButton
            look="muted"
            label={texts.storeCancelAction}
            enabled={!busy && !openingLink}
            onPressed={cancel}
          />
        )}
        {tradeNo !== null && (
          <StorePaymentButton
            look="muted"
            label={texts.storeOrderDetails}
            onPressed={() =>
              showFormSheet(navigator, () => <StoreOrderDetailsPage tradeNo={tradeNo} />)
            }
          />
        )}
      </div>
    </Card>
  )
}

/**
 * Before the checkout, this shows the method and a button to continue. After it, the code and the
 * link take the button's place, while the method's row stays visible as long as there is an amount
 * to pay. A free order skips the method and can be continued directly.
 */
function WaysToPay(payment: PaymentProps) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const isMobile = useIsMobileView()
  const { flow, state } = payment
  const { checkout, method, loading, busy, openingLink, linkRefused } = state
  // Either is null without a checkout, and also once the order is paid or its time has run out. An
  // expired order therefore loses its code and its link even though `checkout` is still set.
  const [code, link] = [paymentCode(state), paymentUri(state)]
  const copy = (text: string) => copyText(container, text)
  // A mobile view leaves out the code if there is a link, but keeps it when it is the only way to
  // pay. The code can be copied only when there is no link. The retry appears when a method is
  // needed but none is selected, as after a failure to load them. If the device refuses to open
  // the link, the link itself is shown, to be opened or copied by hand.
  return (
    <>
      {code !== null && !(isMobile && link !== null) && (
        <figure ref={reveal}>
          <QrCodeView data={code} size={176} />
          <figcaption>{texts.storePaymentQrTip}</figcaption>
          {link === null && (
            <StorePaymentButton look="text" label={texts.copy} onPressed={() => copy(code)} />
          )}
        </figure>
      )}
      {!loading && needsMethod(state) && <ChosenMethod {...payment} />}
      {!loading && checkout === null && (
        <>
          {needsMethod(state) && method === null && (
            <StorePaymentButton
              label={texts.retry}
              enabled={!busy}
              onPressed={() => flow.loadMethods()}
            />
          )}
          <StorePaymentButton
            label={texts.storePaymentContinueExisting}
            enabled={canStart(state)}
            loading={busy}
            onPressed={() => flow.start()}
          />
        </>
      )}
      {link !== null && (
        <>
          <StorePaymentButton
            label={texts.storePaymentOpen}
            loading={openingLink}
            onPressed={() => flow.openPaymentLink()}
          />
          <small className="hint">{texts.storePaymentPendingHint}</small>
          {linkRefused && (
            <div className="by-hand" ref={reveal}>
              <a href={link} target="_blank" rel="noreferrer">
                {link}
              </a>
              <StorePaymentButton look="text" label={texts.copy} onPressed={() => copy(link)} />
            </div>
          )}
        </>
      )}
    </>
  )
}
