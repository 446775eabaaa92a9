/*
 * Tells a person that an order they haven't finished stands in the way of the new one, and offers
 * the ways on. Viewing is left to the parent through onView, while replacing and refreshing go
 * through the flow, whose state then decides whether this card is still shown. The buttons are
 * held back while the flow is busy.
 */
import { Card } from '../../../kit/controls/card.tsx'
import { announced } from '../../../kit/status/live-region.tsx'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { reveal } from '../../elements/reveal.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { StorePaymentButton } from '../bill/button.tsx'
import { offerLabel } from '../labels.ts'
import { formatStoreOrderPrice } from '../records/money.ts'
import type { PlatformOrder } from '../records/order.ts'
import type { PaymentProps } from './props.ts'
import './blocking-order.css'

/**
 * `order` is the one that blocks, whereas `offer` from PaymentProps is what the person wants to
 * buy now.
 */
interface BlockingOrderCardProps extends PaymentProps {
  order: PlatformOrder
  onView: () => unknown
}

/** An unfinished order that prevents a new one, with buttons to view or replace it. */
export function BlockingOrderCard({
  flow,
  state: { busy },
  offer,
  order,
  onView,
}: BlockingOrderCardProps) {
  const texts = useAppLocalizations()
  const { read } = useContainer()
  const replace = async () => {
    // The question names both the order to be cancelled and the offer that takes its place, and
    // adds the trade number, since the two offers may read the same.
    const question = (
      <div className="replace-order-question">
        <p>{texts.storeReplaceOrderConfirm(offerLabel(order, texts), offerLabel(offer, texts))}</p>
        <small>{order.tradeNo}</small>
        <p>{texts.storeCancelRefund}</p>
      </div>
    )
    // Replacing cancels an order, so it is marked as destructive and nothing happens until the
    // person has agreed. The flow must cope with an order that was paid while the question was
    // open.
    const options = { title: texts.storeCancelOrder, destructive: true }
    if (await read(dialogsProvider).showMessage(question, options))
      await flow.replaceBlockingOrder()
  }
  // The amount is what is still to be paid with the fee, without the part that the balance covers:
  // 500 and a fee of 112 show as 612. Only an unpaid order can be replaced; one that is activating
  // shows that its payment is being processed instead.
  return (
    <Card ref={reveal} passive radius={24} className="store-blocking-order stack">
      <p ref={announced}>{texts.storeUnfinishedOrder}</p>
      <p className="order">
        <b>{offerLabel(order, texts)}</b>
        <span>{formatStoreOrderPrice(order.quote.totalAmount + order.handlingAmount)}</span>
        <small>{order.tradeNo}</small>
      </p>
      {order.status === 'activating' && <p>{texts.storePaymentProcessing}</p>}
      <StorePaymentButton
        look="text"
        label={texts.storeViewExistingOrder}
        enabled={!busy}
        onPressed={onView}
      />
      {order.status === 'unpaid' && (
        <StorePaymentButton
          label={texts.storeReplaceUnpaidOrder}
          loading={busy}
          onPressed={replace}
        />
      )}
      <StorePaymentButton
        look="text"
        label={texts.storePaymentRefresh}
        enabled={!busy}
        onPressed={() => flow.prepare()}
      />
    </Card>
  )
}
