/*
 * Connects the store's parts to the service: one set of books serves the app's requests, the
 * cashier's pages and the office. An app previews a quote, saves it as an order, checks that order
 * out, and then asks for its state until it changes. The handlers translate between the API's
 * field names and the books, which decide on prices and states. An order is looked up among those
 * of the signed-in account before it is shown or changed.
 */
import type { Account } from '../accounts.ts'
import { Envelope, programme, Refusal } from '../programme.ts'
import { Books, type Order, refuseCancelled, statuses } from './books.ts'
import { cashierAddress, cashierPages } from './cashier.ts'
import { describeWare, methods, methodWithId, restriction, wares, wareWithId } from './catalogue.ts'
import { storeOffice } from './office.ts'
import type { Quote } from './quote.ts'

/** Sells the plans. Whoever else cares hears "orderPaid" and "orderRefunded" in the news. */
export const storeProgramme = programme((world) => {
  const { clock, origins } = world
  const books = new Books(world)
  // Somebody else's trade number gets the same answer as one that doesn't exist.
  const find = (account: Account, tradeNo: unknown): Order => {
    const order = books.ordersOf(account).find((order) => order.tradeNo === tradeNo)
    if (order) return order
    throw new Refusal(404, 'ORDER_UNKNOWN', 'There is no such order.')
  }
  // Fees are kept per mille and sent as a percentage in text with two decimals: 25 becomes "2.50".
  return {
    books,
    catchUp: () => books.catchUp(),
    pages: cashierPages(books),
    office: storeOffice(books, world),
    operations: {
      'GET guest/plan/fetch': () => wares.map(describeWare),
      'GET user/plan/fetch': ({ session: { account } }) =>
        wares.map((ware) => ({
          ...describeWare(ware),
          purchase_restrictions: Object.fromEntries(
            Object.keys(ware.prices).map((period) => [
              period,
              restriction(account, ware, period, clock.now()),
            ]),
          ),
        })),
      'GET user/order/getPaymentMethod': () =>
        methods.map(({ id, name, icon, perMille, fixed }) => ({
          id,
          name,
          icon,
          handling_fee_fixed: fixed,
          handling_fee_percent: (perMille / 10).toFixed(2),
        })),
      'POST user/order/preview': ({ session, data }) =>
        describeQuote(books.quote(session.account, data)),
      'POST user/order/save': ({ session, data }) => books.place(session.account, data).tradeNo,
      'POST user/order/checkout': ({ session, data }) => {
        const order = find(session.account, data.trade_no)
        // Comes before the payment below, because the books throw when a cancelled order is paid.
        refuseCancelled(order)
        // When a coupon, the former plan or the balance covers the whole price, there is nothing
        // to send to a cashier, so the checkout itself completes the payment.
        if (order.amounts.total_amount === 0) books.pay(order)
        // Type -1 tells the app that no payment is needed. It also answers a repeated checkout of
        // an order that was paid earlier, and no method is bound then.
        if (order.status !== 'unpaid') return new Envelope({ type: -1, data: true })
        // The first method chosen stays with the order; a later checkout with another one is
        // refused.
        const { methodId, code } = books.bind(order, data.method)
        return new Envelope(
          methodWithId(methodId)?.by === 'link'
            ? { type: 1, data: cashierAddress(origins, code) }
            : { type: 0, data: code },
        )
      },
      'GET user/order/fetch': ({ session }) =>
        books.ordersOf(session.account).map((order) => describeOrder(order, clock.now())),
      'GET user/order/detail': ({ session, query }) =>
        describeOrder(find(session.account, query.get('trade_no')), clock.now()),
      'GET user/order/check': ({ session, query }) =>
        statuses.indexOf(find(session.account, query.get('trade_no')).status),
      'POST user/order/cancel': ({ session, data }) => {
        books.cancel(find(session.account, data.trade_no))
        return true
      },
    },
  }
})

/**
 * Spreads the amounts under their API names, which an app sends back to confirm the price. Orders
 * pass through here too, as they carry the fields of a quote.
 */
const describeQuote = ({ amounts, operation, formerExpiry, expiry }: Quote) => ({
  ...amounts,
  operation,
  current_expired_at: formerExpiry,
  expired_at: expiry,
})

/**
 * The state is sent as its place in `statuses`, as in the check request, so reordering that list
 * would change what apps read. Note two similar names: `expired_at` is when the plan ends,
 * `expires_at` until when the order can be paid. The handling amount is undefined until a payment
 * exists.
 */
function describeOrder(order: Order, now: number) {
  const ware = wareWithId(order.planId)
  const method = methodWithId(order.payment?.methodId)
  return {
    ...describeQuote(order),
    trade_no: order.tradeNo,
    status: statuses.indexOf(order.status),
    plan: ware && describeWare(ware),
    period: order.period,
    handling_amount: order.payment?.fee,
    payment_id: method?.id,
    payment: method && { name: method.name },
    created_at: order.createdAt,
    expires_at: order.payableUntil,
    paid_at: order.paidAt,
    server_time: now,
  }
}
