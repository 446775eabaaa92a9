/*
 * Draws the store's page for the office and carries out what its forms ask. The page is built from
 * the books and accounts at the moment it is shown, so it holds no state of its own. Each order's
 * row offers a link or button that fits its status, and a button's hidden field brings the trade
 * number back to the action of the same name. Actions find their order, leave the change to the
 * books, and answer with one sentence.
 */
import { html } from '../pages/html.ts'
import type { Section } from '../pages/office.ts'
import { action, choice, field, hidden, table, time } from '../pages/pieces.ts'
import { Refusal, type World } from '../programme.ts'
import { amountDue, type Books, type Order } from './books.ts'
import { cashierAddress } from './cashier.ts'
import { type Coupon, coupons, wareWithId, yuan } from './catalogue.ts'

/** Names the coupons, fills balances, and decides what becomes of orders. */
export function storeOffice(books: Books, { accounts, origins }: World): Section {
  // Searches the orders of all accounts, unlike the lookup behind the app's requests, which sees
  // only the asking account's.
  const find = (tradeNo: string | undefined): Order => {
    const order = books.orders.find((order) => order.tradeNo === tradeNo)
    if (order) return order
    throw new Refusal(404, 'ORDER_UNKNOWN', 'There is no such order.')
  }
  // The cells follow the order of the table's heads below, the last one being the unnamed column.
  // An unpaid order gets its link only once a payment exists, because the link needs that
  // payment's code.
  const row = (order: Order) => {
    const { tradeNo, email, status, payment } = order
    const which = hidden('order', tradeNo)
    return [
      time(order.createdAt),
      email,
      `${wareWithId(order.planId)?.name}, ${order.period.replace('_price', '').replace('_', ' ')}`,
      yuan(amountDue(order)),
      status,
      [
        status === 'unpaid' &&
          payment &&
          html`<a href="${cashierAddress(origins, payment.code)}">Cashier</a>`,
        status === 'activating' && action('activateOrder', 'Activate', which),
        status === 'completed' && action('refundOrder', 'Refund', which),
      ],
    ]
  }
  const show = () => {
    const emails = accounts.all.map(({ email }) => email)
    const balances = emails
      .filter((email) => books.balanceOf(email) > 0)
      .map((email) => [email, yuan(books.balanceOf(email))])
    return html`
      <p>A payment code is paid at <a href="${cashierAddress(origins)}">the cashier</a>.</p>
      <h3>Coupons</h3>
      ${table(
        ['Code', 'Gives'],
        coupons.map((coupon) => [html`<code>${coupon.code}</code>`, gift(coupon)]),
      )}
      <h3>Balances</h3>
      ${balances.length > 0 && table(['Account', 'Balance'], balances)}
      ${action('addBalance', 'Add to the balance', [choice('Account', 'email', emails), field('Yuan', 'yuan', { value: '10' })])}
      <h3>Orders</h3>
      ${books.orders.length > 0 ? table(['Placed', 'Account', 'For', 'To pay', 'State', ''], books.orders.map(row)) : html`<p class="muted">None yet.</p>`}`
  }
  return {
    title: 'Store',
    show,
    actions: {
      addBalance(form) {
        const { email } = accounts.get(form.email ?? '')
        // Takes one to six digits and at most two decimals, so a minus sign, "12." and an empty
        // field are refused.
        if (!/^\d{1,6}(\.\d\d?)?$/.test(form.yuan ?? '')) {
          throw new Refusal(422, 'AMOUNT_INVALID', 'Give an amount such as 12.50.')
        }
        // The books count in cents: "12.50" becomes 1250. Rounding is needed because 1.15 * 100
        // gives 114.99999999999999.
        books.credit(email, Math.round(Number(form.yuan) * 100))
        return `${email} has ${yuan(books.balanceOf(email))}.`
      },
      activateOrder(form) {
        const order = find(form.order)
        books.activate(order)
        return `The order is ${order.status}.`
      },
      refundOrder(form) {
        books.refund(find(form.order))
        return 'The order is refunded to the balance.'
      },
    },
  }
}

/**
 * Expiry wins over the amount. Without cents the percentage is named, so a percent of 20 reads "20
 * % off".
 */
const gift = ({ cents, percent, isExpired }: Coupon): string =>
  isExpired ? 'nothing: it has expired' : `${cents ? yuan(cents) : `${percent} %`} off`
