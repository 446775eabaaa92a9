import type { Account } from '../accounts.ts'
import { day } from '../clock.ts'
import { isFree } from '../plans.ts'
import { Refusal, type SentFields, textOf, wrongField } from '../programme.ts'
import { coupons, type Period, periods, restriction, wareWithId } from './catalogue.ts'

/** What a purchase costs, in cents, and what it does. */
export interface Quote {
  readonly planId: number
  readonly period: Period
  readonly operation: 'new' | 'renewal' | 'change' | 'reset'
  /** What the bought time is worth in cents: the price less the coupon. */
  readonly worth: number
  /** In cents, by their names in the API. An app sends them back to confirm the price. */
  readonly amounts: {
    readonly total_amount: number
    readonly discount_amount: number
    readonly balance_amount: number
    readonly surplus_amount: number
    readonly surplus_credit: number
  }
  readonly formerExpiry: number | null
  expiry: number | null
}

export interface Customer {
  readonly account: Account
  readonly balance: number
  /** Their completed orders, newest first. */
  readonly bought: readonly Quote[]
}

/** The coupon comes off first, then what the former plan is still worth, then the balance. */
export function quoteFor(customer: Customer, sent: SentFields, now: number): Quote {
  const { account, balance } = customer
  const ware = wareWithId(sent.plan_id)
  const period = textOf(sent.period) as Period
  const price = Object.hasOwn(periods, period) ? ware?.prices[period] : undefined
  if (!ware || price === undefined)
    throw new Refusal(404, 'PLAN_UNKNOWN', 'This plan is not sold for this period.')
  const reason = restriction(account, ware, period, now)
  if (reason) throw new Refusal(403, 'PLAN_RESTRICTED', reason)

  const operation = operationOf(account, ware.id, period, now)
  const discount = discountOf(textOf(sent.coupon_code), price)
  const worth = price - discount
  const surplus = operation === 'change' ? unused(customer, now).worth : 0
  const due = Math.max(0, worth - surplus)
  const fromBalance = Math.min(balance, due)
  const amounts = {
    total_amount: due - fromBalance,
    discount_amount: discount,
    balance_amount: fromBalance,
    surplus_amount: surplus,
    surplus_credit: Math.max(0, surplus - worth),
  }
  const formerExpiry = account.plan?.expiresAt ?? null
  const quote = { planId: ware.id, period, operation, worth, amounts, formerExpiry }
  return { ...quote, expiry: expiryAfter(account, quote, now) }
}

/** A renewal goes on where the plan ends; anything else begins now. */
export function expiryAfter(
  { plan }: Account,
  { operation, period }: Omit<Quote, 'expiry'>,
  now: number,
): number | null {
  if (operation === 'reset') return plan?.expiresAt ?? null
  const begin = operation === 'renewal' ? Math.max(now, plan?.expiresAt ?? now) : now
  return begin + periods[period] * day
}

/** What the plan's remaining days are worth, and which orders paid for them. Days without an order count at the yearly price. */
export function unused({ account: { plan }, bought }: Customer, now: number) {
  // Rounded to whole days, or the price would change before anybody could confirm it.
  let days = Math.max(0, Math.round(((plan?.expiresAt ?? now) - now) / day))
  let worth = 0
  const orders = new Set<Quote>()
  for (const order of bought) {
    const share = order.planId === plan?.id ? Math.min(days, periods[order.period]) : 0
    if (share === 0) continue
    days -= share
    worth += Math.floor((order.worth * share) / periods[order.period])
    orders.add(order)
  }
  worth += Math.floor(((wareWithId(plan?.id)?.prices.year_price ?? 0) * days) / periods.year_price)
  return { worth, orders }
}

function operationOf(
  { plan }: Account,
  planId: number,
  period: Period,
  now: number,
): Quote['operation'] {
  if (period === 'reset_price') return 'reset'
  if (plan?.id === planId) return 'renewal'
  return plan && !isFree(plan) && (plan.expiresAt ?? Infinity) > now ? 'change' : 'new'
}

function discountOf(code: string, price: number): number {
  if (code === '') return 0
  const coupon = coupons.find((coupon) => coupon.code === code.toUpperCase())
  if (!coupon) throw wrongField('coupon_code', 'COUPON_UNKNOWN', 'There is no such coupon.')
  if (coupon.isExpired)
    throw wrongField('coupon_code', 'COUPON_EXPIRED', 'This coupon has expired.')
  return Math.min(price, coupon.cents ?? Math.round((price * (coupon.percent ?? 0)) / 100))
}
