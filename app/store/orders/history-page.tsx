/*
 * Lists the account's orders and leads from each row to a page about that order. RequestPage asks
 * for the list and hands over a way to ask again, which a row calls once the person is back from
 * the page it opened. The list is keyed by trade number, so a row keeps its identity when a new
 * answer adds orders or changes their status.
 */
import { Card } from '../../../kit/controls/card.tsx'
import { LumiraList } from '../../../kit/lists/lumira-list.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { StoreOrderCountdown } from '../bill/countdown.tsx'
import {
  formatStoreOrderDate,
  offerLabel,
  orderStatusLabel,
  storeOperationLabel,
} from '../labels.ts'
import { StorePaymentPage } from '../payment/page.tsx'
import { formatStoreOrderPrice } from '../records/money.ts'
import { isUnfinished, type PlatformOrder } from '../records/order.ts'
import { StoreOrderDetailsPage } from './details-page.tsx'
import { RequestPage } from './request-page.tsx'
import './history-page.css'

/** The list of the account's orders. An unfinished one opens its payment, any other its details. */
export function StoreOrdersPage() {
  const texts = useAppLocalizations()
  return (
    <RequestPage title={texts.storeOrders} ask={(purchase) => purchase.orders()}>
      {(orders, askAgain) =>
        orders.length === 0 ? (
          <small className="hint">{texts.noData}</small>
        ) : (
          <LumiraList
            itemCount={orders.length}
            itemBuilder={(at) => <OrderRow order={orders[at]!} onReturn={askAgain} />}
            itemKey={(at) => orders[at]!.tradeNo}
            separatorExtent={15}
          />
        )
      }
    </RequestPage>
  )
}

function OrderRow({ order, onReturn }: { order: PlatformOrder; onReturn: () => void }) {
  const texts = useAppLocalizations()
  const navigator = useNavigator()
  const { tradeNo, plan, period, quote, status, createdAt, handlingAmount } = order
  // The promise of push is awaited before onReturn, so the list is asked for again after the
  // opened page has gone, when a payment or cancellation made there can show up.
  const open = async () => {
    // The status as listed decides which page opens. It may be out of date by then, but both pages
    // get the trade number and can read the order themselves.
    await navigator.push(() =>
      isUnfinished(order) ? (
        <StorePaymentPage {...{ plan, period, tradeNo }} />
      ) : (
        <StoreOrderDetailsPage tradeNo={tradeNo} />
      ),
    )
    onReturn()
  }
  // An order without a creation date shows its trade number in that place, so that rows of the
  // same plan can still be told apart.
  const placed = createdAt === null ? tradeNo : formatStoreOrderDate(createdAt)
  // The price is what the order costs in all, with the part that the balance covers and the fee:
  // 500 to pay, 1000 from the balance and a fee of 112 give 1612.
  return (
    <Card passive className="order-row">
      <ListItem
        title={offerLabel(order, texts)}
        subtitle={
          <span className="facts">
            <span>
              {storeOperationLabel(quote.operation, texts)} ·{' '}
              <span className="placed">{placed}</span>
            </span>
            <span data-status={status}>{orderStatusLabel(status, texts)}</span>
            <StoreOrderCountdown order={order} />
          </span>
        }
        trailing={
          <b>{formatStoreOrderPrice(quote.totalAmount + quote.balanceAmount + handlingAmount)}</b>
        }
        onTap={() => void open()}
      />
    </Card>
  )
}
