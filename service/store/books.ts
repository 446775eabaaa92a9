/*
 * Keeps the orders and balances of the store and takes an order from its quote to its plan. place
 * sets the price and holds the part paid from the balance, bind fixes the method and its fee, pay
 * starts the wait, and activate gives the plan. catchUp does what is due by the clock: it cancels
 * unpaid orders and activates paid ones. The methods check the status before they move money, so a
 * new path must set it as they do.
 */
import { randomInt } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
import { type Account, secret } from '../accounts.ts'
import { day, minute } from '../clock.ts'
import { givePlan } from '../plans.ts'
import { Refusal, type SentFields, type World } from '../programme.ts'
import { methodWithId, periods, wareWithId } from './catalogue.ts'
import { type Customer, expiryAfter, type Quote, quoteFor, unused } from './quote.ts'

/** The API gives a status as its index in this list. A credited order was used to pay for a change of plan. */
export const statuses = ['unpaid', 'activating', 'cancelled', 'completed', 'credited'] as const

/** Times are in seconds since the epoch. */
export interface Order extends Quote {
  readonly tradeNo: string
  readonly email: string
  readonly createdAt: number
  readonly payableUntil: number
  status: (typeof statuses)[number]
  /** Set at the first checkout. The cashier finds the order by `code`. */
  payment?: { readonly methodId: number; readonly fee: number; readonly code: string }
  paidAt?: number
  /**
   * Stays set after the activation; from then on the status alone keeps activate from running
   * again.
   */
  activatesAt?: number
}

/** All orders and balances. Money moves only when an order changes its status, and so never twice. */
export class Books {
  /** Newest first. */
  readonly orders: Order[]
  readonly #balances: Record<string, number>
  readonly #world: World

  constructor(world: World) {
    // Both are changed in place, because the kept state holds these same objects. A new array or
    // record would not be stored.
    const kept = world.keep('store', { orders: [] as Order[], balances: {} })
    this.orders = kept.orders
    this.#balances = kept.balances
    this.#world = world
  }

  ordersOf({ email }: Account): Order[] {
    return this.orders.filter((order) => order.email === email)
  }

  balanceOf(email: string): number {
    return this.#balances[email] ?? 0
  }

  credit(email: string, cents: number): void {
    // A negative amount takes money out, as place does.
    this.#balances[email] = this.balanceOf(email) + cents
  }

  quote(account: Account, sent: SentFields): Quote {
    return quoteFor(this.#customer(account), sent, this.#now)
  }

  place(account: Account, sent: SentFields): Order {
    // Quotes reckon with completed orders only, so a second order would be priced as if the first
    // didn't exist.
    if (
      this.ordersOf(account).some(({ status }) => status === 'unpaid' || status === 'activating')
    ) {
      throw new Refusal(409, 'ORDER_UNFINISHED', 'Finish or cancel your other order first.')
    }
    const quote = this.quote(account, sent)
    const { amounts } = quote
    // The customer must send back the amounts they saw. The comparison converts nothing: '1500' is
    // not 1500.
    if (
      sent.expected_total_amount !== amounts.total_amount ||
      !isDeepStrictEqual(sent.expected_quote, amounts)
    ) {
      throw new Refusal(409, 'QUOTE_CHANGED', 'The price has changed. Look at it again.')
    }
    const { email } = account
    const createdAt = this.#now
    // The time followed by eight random digits: 4000 and 12345678 give '400012345678'.
    const tradeNo = `${createdAt}${randomInt(1e7, 1e8)}`
    const order: Order = {
      ...quote,
      tradeNo,
      email,
      createdAt,
      payableUntil: createdAt + 15 * minute,
      status: 'unpaid',
    }
    this.orders.unshift(order)
    // Taken now rather than at payment, so that the same balance can't be promised elsewhere.
    // cancel gives it back.
    this.credit(email, -amounts.balance_amount)
    return order
  }

  /** Orders and pays in one step, for the back office's played customers. */
  sell(account: Account, purchase: { plan_id: number; period: string }): Order {
    const { amounts } = this.quote(account, purchase)
    const order = this.place(account, {
      ...purchase,
      expected_quote: amounts,
      expected_total_amount: amounts.total_amount,
    })
    this.pay(order)
    // Doesn't wait for activatesAt: activate looks at the status only, and the clock is catchUp's
    // concern.
    this.activate(order)
    return order
  }

  /** Returns the order's payment. Its method stays the one of the first checkout. */
  bind(order: Order, methodId: unknown): NonNullable<Order['payment']> {
    const method = methodWithId(methodId)
    if (!method) throw new Refusal(422, 'METHOD_UNKNOWN', 'There is no such payment method.')
    // In cents. By card, 1500 costs 1500 × 25 / 1000 = 37.5, rounded to 38, plus 20: a fee of 58.
    const fee = Math.round((order.amounts.total_amount * method.perMille) / 1000) + method.fixed
    // Only the first checkout sets this. Another one with the same method gets the same code and
    // fee.
    order.payment ??= { methodId: method.id, fee, code: `TORVANE-${secret().slice(0, 24)}` }
    if (order.payment.methodId === method.id) return order.payment
    throw new Refusal(409, 'METHOD_BOUND', 'This order is bound to another payment method.')
  }

  /** Marks the order as paid. The plan is activated after `wait` seconds. */
  pay(order: Order, wait = 2): void {
    refuseCancelled(order)
    // Paying again does nothing, so it can't put off the activation.
    if (order.status !== 'unpaid') return
    order.status = 'activating'
    order.paidAt = this.#now
    order.activatesAt = this.#now + wait
  }

  cancel(order: Order): void {
    // Returning here keeps the balance from being given back twice.
    if (order.status === 'cancelled') return
    if (order.status !== 'unpaid')
      throw new Refusal(409, 'ORDER_PAID', 'This order is paid already.')
    order.status = 'cancelled'
    this.credit(order.email, order.amounts.balance_amount)
  }

  activate(order: Order): void {
    const ware = wareWithId(order.planId)
    if (order.status !== 'activating' || !ware) return
    const account = this.#world.accounts.get(order.email)
    if (order.operation === 'change') {
      // Has to be worked out before this order is completed, or it would count among the
      // customer's own earlier purchases.
      const usedUp = unused(this.#customer(account), this.#now).orders
      for (const former of this.orders) if (usedUp.has(former)) former.status = 'credited'
    }
    order.status = 'completed'
    // Reckoned anew at the activation, and before givePlan, while the account still has its former
    // plan.
    order.expiry = expiryAfter(account, order, this.#now)
    // A reset keeps the plan and its end, and only sets the used traffic to zero.
    if (order.operation !== 'reset') givePlan(account, ware, this.#now, order.expiry)
    else if (account.plan) account.plan.used = 0
    this.credit(order.email, order.amounts.surplus_credit)
    this.#world.news.emit('orderPaid', account, paidOrder(order))
  }

  /** Puts the order's worth into the balance, and takes its time off the plan. */
  refund(order: Order): void {
    if (order.status !== 'completed')
      throw new Refusal(409, 'ORDER_NOT_COMPLETED', 'Only a completed order is refunded.')
    const account = this.#world.accounts.get(order.email)
    const { plan } = account
    order.status = 'cancelled'
    // Shortens the plan only if the customer still has it and it ends. A quarter takes off 90
    // days, a traffic reset none.
    if (plan?.id === order.planId && plan.expiresAt !== null)
      plan.expiresAt -= periods[order.period] * day
    this.credit(order.email, order.worth)
    this.#world.news.emit('orderRefunded', account, paidOrder(order))
  }

  catchUp(): void {
    // An order without activatesAt counts as never due. Both calls change orders but not the list,
    // so the loop can go on.
    for (const order of this.orders) {
      if (order.status === 'unpaid' && order.payableUntil <= this.#now) this.cancel(order)
      else if ((order.activatesAt ?? Infinity) <= this.#now) this.activate(order)
    }
  }

  #customer(account: Account): Customer {
    // Credited and cancelled orders are left out, so their worth isn't counted again.
    const bought = this.ordersOf(account).filter(({ status }) => status === 'completed')
    return { account, balance: this.balanceOf(account.email), bought }
  }

  get #now(): number {
    return this.#world.clock.now()
  }
}

export function refuseCancelled({ status }: Order): void {
  if (status === 'cancelled') throw new Refusal(409, 'ORDER_CANCELLED', 'This order was cancelled.')
}

/** What is left to pay, with the fee. */
export const amountDue = ({ amounts, payment }: Order): number =>
  amounts.total_amount + (payment?.fee ?? 0)

/**
 * The price without the payment fee: 1000 left to pay and 500 from the balance are reported as
 * 1500.
 */
const paidOrder = ({ tradeNo, planId, period, amounts }: Order) => ({
  tradeNo,
  planId,
  period,
  amount: amounts.total_amount + amounts.balance_amount,
})
