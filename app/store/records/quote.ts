import type { JsonObject } from '../../common/records/json.ts'
import { integer, string, type ValueOf } from '../../common/records/kind.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { sameContent } from '../../common/records/same-content.ts'
import type { PlatformApi } from '../../platform/api.ts'
import { cents } from './money.ts'
import { type PlatformPlanPeriod, priceKey } from './period.ts'

const Amounts = record(
  {
    /** What is left to pay through a payment method, before its fee. */
    totalAmount: cents,
    /** By a coupon. */
    discountAmount: cents.or(0),
    /** Taken from the account's balance. */
    balanceAmount: cents.or(0),
    /** What the present plan is still worth, when it is changed for another. */
    surplusAmount: cents.or(0),
    /** The part of that which goes to the balance, as the new plan costs less. */
    surplusCredit: cents.or(0),
  },
  { keys: snakeCase },
)

const operations = new Map<unknown, string>([
  [2, 'renewal'],
  [3, 'change'],
  [4, 'reset'],
])

/** What a purchase costs, and what it does. Times are in seconds since the epoch. */
export const PlatformOrderQuote = record(
  {
    ...Amounts.fields,
    /** "new", "renewal", "change", "reset", or whatever else the service calls it. */
    operation: string,
    currentExpiredAt: integer.orNull,
    expiredAt: integer.orNull,
  },
  {
    keys: snakeCase,
    upgrade: (json) => ({
      ...json,
      operation: json.operation ?? operations.get(json.type) ?? 'new',
    }),
  },
)
export interface PlatformOrderQuote extends ValueOf<typeof PlatformOrderQuote> {}

/** Sent with an order, so that the service refuses it when it would cost anything else. */
export const expected = (quote: PlatformOrderQuote): JsonObject => Amounts.toJson(quote)

/** What the former plan takes off the price. */
export const planCredit = (quote: PlatformOrderQuote): number =>
  Math.max(0, quote.surplusAmount - quote.surplusCredit)

/** The price before anything is taken off. */
export const original = (quote: PlatformOrderQuote): number =>
  quote.totalAmount + quote.balanceAmount + quote.discountAmount + planCredit(quote)

/** Whether who agreed to one has agreed to the other. The new expiry moves with the clock, and doesn't count. */
export const sameAmounts = (a: PlatformOrderQuote, b: PlatformOrderQuote): boolean =>
  sameContent({ ...a, expiredAt: null }, { ...b, expiredAt: null })

/** What a person wants to buy. */
export interface Wish {
  readonly planId: bigint
  readonly period: PlatformPlanPeriod
  /** Never to be logged. */
  readonly couponCode: string | null
}

export const wishToJson = ({ planId, period, couponCode }: Wish): JsonObject => ({
  plan_id: planId,
  period: priceKey(period),
  ...(couponCode ? { coupon_code: couponCode } : {}),
})

export const previewOrder = (
  api: PlatformApi,
  session: string,
  wish: Wish,
): Promise<PlatformOrderQuote> =>
  api.request('user/order/preview', PlatformOrderQuote.fromJson, {
    session,
    data: wishToJson(wish),
  })
