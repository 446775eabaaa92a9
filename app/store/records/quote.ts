import type { JsonObject } from '../../common/records/json.ts'
import { integer, string, type ValueOf } from '../../common/records/kind.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { sameContent } from '../../common/records/same-content.ts'
import type { PlatformApi } from '../../platform/api.ts'
import { cents } from './money.ts'
import { type PlatformPlanPeriod, priceKey } from './period.ts'

const Amounts = record(
  {
    /** The amount to pay with a payment method, before its fee. */
    totalAmount: cents,
    /** The discount of the coupon. */
    discountAmount: cents.or(0),
    /** The amount paid from the account's balance. */
    balanceAmount: cents.or(0),
    /** The remaining value of the present plan, when it is changed for another. */
    surplusAmount: cents.or(0),
    /** The part of `surplusAmount` that exceeds the new plan's price, and goes to the balance. */
    surplusCredit: cents.or(0),
  },
  { keys: snakeCase },
)

const operations = new Map<unknown, string>([
  [2, 'renewal'],
  [3, 'change'],
  [4, 'reset'],
])

/** The amounts and effects of a purchase. Times are in seconds since the epoch. */
export const PlatformOrderQuote = record(
  {
    ...Amounts.fields,
    /** "new", "renewal", "change", "reset", or another name from the service. */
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

/** The amounts that an order sends along, so that the service refuses it if the price has changed. */
export const expected = (quote: PlatformOrderQuote): JsonObject => Amounts.toJson(quote)

/** The discount for the former plan's remaining value. */
export const planCredit = (quote: PlatformOrderQuote): number =>
  Math.max(0, quote.surplusAmount - quote.surplusCredit)

/** The price before all deductions. */
export const original = (quote: PlatformOrderQuote): number =>
  quote.totalAmount + quote.balanceAmount + quote.discountAmount + planCredit(quote)

/** Whether two quotes are equal for a buyer. The new expiry is ignored, since it changes with the time. */
export const sameAmounts = (a: PlatformOrderQuote, b: PlatformOrderQuote): boolean =>
  sameContent({ ...a, expiredAt: null }, { ...b, expiredAt: null })

export interface OrderRequest {
  readonly planId: bigint
  readonly period: PlatformPlanPeriod
  /** Never log it. */
  readonly couponCode: string | null
}

export const orderRequestToJson = ({ planId, period, couponCode }: OrderRequest): JsonObject => ({
  plan_id: planId,
  period: priceKey(period),
  ...(couponCode ? { coupon_code: couponCode } : {}),
})

export const previewOrder = (
  api: PlatformApi,
  session: string,
  request: OrderRequest,
): Promise<PlatformOrderQuote> =>
  api.request('user/order/preview', PlatformOrderQuote.fromJson, {
    session,
    data: orderRequestToJson(request),
  })
