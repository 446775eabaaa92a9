/*
 * Shows the bill for a payment code and lets the visitor play its outcome: paid, declined or
 * activated late. Both pages find the order by the code that Books.bind gave it, and only
 * Books.pay changes it. The page is then drawn from the order's status, so a reload shows how
 * things stand.
 */
import { minute } from '../clock.ts'
import { page } from '../pages/frame.ts'
import { type Html, html } from '../pages/html.ts'
import { field, hidden } from '../pages/pieces.ts'
import type { Page } from '../pages/visit.ts'
import type { Origins } from '../programme.ts'
import { amountDue, type Books, type Order } from './books.ts'
import { wareWithId, yuan } from './catalogue.ts'

/** The cashier's page, which asks for a payment code when none is given. */
export const cashierAddress = ({ domain }: Origins, code?: string): string =>
  `https://pay.${domain}/cashier/${code ? `?code=${code}` : ''}`

/** Plays the bank behind a payment link, and the wallet that scans a payment code. */
export function cashierPages(books: Books): Record<string, Page> {
  // An order without a checkout has no code and can't be found. Spaces around a pasted code don't
  // matter.
  const find = (code: string) => books.orders.find(({ payment }) => payment?.code === code.trim())
  return {
    'GET /cashier/': ({ query }) => {
      const code = query.get('code')
      const order = find(code ?? '')
      // The form complains only about a wrong code, not when the address has none.
      return order ? bill(order) : askForCode(code !== null)
    },
    'POST /cashier/': ({ form: { code = '', answer } }) => {
      const order = find(code)
      if (!order) return askForCode(true)
      // The status is checked here because pay throws for a cancelled order; this way the visitor
      // gets a page that says so. A form sent twice pays once.
      if (order.status === 'unpaid' && answer === 'pay') books.pay(order)
      if (order.status === 'unpaid' && answer === 'late') books.pay(order, late)
      // Declining leaves the order unpaid, so the buttons stay and it can still be paid.
      return bill(order, answer === 'decline')
    },
  }
}

/** Seconds until a late activation: longer than an app polls for it. */
const late = 3 * minute

const askForCode = (wasWrong: boolean): Html =>
  page(
    'Cashier',
    html`<section>
      ${wasWrong && html`<p role="alert">There is no order with this code.</p>`}
      <form method="post" action="/cashier/">${field('Payment code', 'code')}<button>Continue</button></form>
    </section>`,
  )

/**
 * Shows the amount with the fee: 1500 by card is 1558 cents, or ¥15.58.
 */
const bill = (order: Order, isDeclined = false): Html =>
  page(
    'Cashier',
    html`<section>
      <h2>Torvane ${wareWithId(order.planId)?.name}</h2>
      <p class="figure">${yuan(amountDue(order))}</p>
      <p class="muted">Order ${order.tradeNo}</p>
      ${order.status === 'unpaid' ? choices(order, isDeclined) : outcome(order)}
    </section>`,
  )

/**
 * The hidden code goes back with the answer, as the next request finds the order by it alone.
 */
const choices = ({ payment }: Order, isDeclined: boolean): Html => html`
  ${isDeclined && html`<p role="alert">The payment was declined. Nothing was charged.</p>`}
  <form method="post" action="/cashier/">
    ${hidden('code', payment?.code ?? '')}
    <button name="answer" value="pay">Pay</button>
    <button name="answer" value="decline" class="quiet">Decline</button>
    <button name="answer" value="late" class="quiet">Pay, activate late</button>
  </form>
  <p class="muted">Late means in ${late / minute} minutes, or when the back office says so.</p>`

/**
 * Called only for orders that aren't unpaid, so whatever isn't cancelled counts as paid, even
 * while its activation is pending.
 */
const outcome = ({ status }: Order): Html =>
  status === 'cancelled'
    ? html`<p role="alert">This order was cancelled. It can't be paid.</p>`
    : html`<p role="status">Paid. You can return to Torvane.</p>`
