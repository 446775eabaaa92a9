import { fromSeconds, isPlausible } from '../../common/date-time.ts'
import { bigint, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { filledText } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../../platform/api.ts'
import { cents } from './money.ts'
import { PlatformPlanPeriod } from './period.ts'
import { PlatformPlan } from './plan.ts'
import { expected, PlatformOrderQuote, type Wish, wishToJson } from './quote.ts'

const statuses = ['unpaid', 'activating', 'cancelled', 'completed', 'credited', 'unknown'] as const

/** How far an order is. The service tells it as its place in the list above. */
const OrderStatus = integer.through(
  (number) => statuses[number] ?? 'unknown',
  (status) => statuses.indexOf(status),
)
export type OrderStatus = ValueOf<typeof OrderStatus>

/** One purchase of an account. The service's times are in seconds since the epoch. */
export const PlatformOrder = record(
  {
    tradeNo: string,
    status: OrderStatus,
    plan: PlatformPlan,
    period: PlatformPlanPeriod,
    quote: PlatformOrderQuote,
    /** The fee of the payment method, once the order is bound to one. */
    handlingAmount: cents.or(0),
    paymentId: bigint.orNull,
    paymentName: record({ name: string.orNull })
      .through(
        ({ name }) => name,
        (name) => ({ name }),
      )
      .or(null),
    createdAt: integer.orNull,
    /** Until when it can be paid. */
    expiresAt: integer.orNull,
    /** The service's clock when it answered, */
    serverTime: integer.orNull,
    /** and this machine's. */
    receivedAtMs: integer,
    paidAt: integer.orNull,
  },
  {
    keys: snakeCase,
    names: { paymentName: 'payment' },
    upgrade: (json) => ({ ...json, quote: json, received_at_ms: Date.now() }),
  },
)
export interface PlatformOrder extends ValueOf<typeof PlatformOrder> {}

/** An account with such an order can't place another. */
export const isUnfinished = ({ status }: PlatformOrder): boolean =>
  status === 'unpaid' || status === 'activating'

/** Until when an unpaid order can be paid; null for any other, and where the service doesn't say. */
export function paymentDeadline({ status, expiresAt, createdAt }: PlatformOrder): number | null {
  if (status !== 'unpaid') return null
  const created = ifPlausible(createdAt) ?? 0
  return ifPlausible(expiresAt) ?? (created > 0 ? created + 900 : null)
}

const ifPlausible = (seconds: number | null): number | null =>
  seconds !== null && isPlausible(fromSeconds(seconds)) ? seconds : null

/** By the service's clock, however wrong this machine's is. */
export function paymentSecondsRemaining(order: PlatformOrder, now = Date.now()): number | null {
  const deadline = paymentDeadline(order)
  if (deadline === null) return null
  const serverTime = ifPlausible(order.serverTime)
  const lead = serverTime === null ? 0 : serverTime * 1000 - order.receivedAtMs
  return Math.max(0, Math.ceil((deadline * 1000 - now - lead) / 1000))
}

export const orders = (
  api: PlatformApi,
  session: string,
  signal?: AbortSignal,
): Promise<readonly PlatformOrder[]> =>
  api.request('user/order/fetch', listOf(PlatformOrder).fromJson, { session, signal })

export const orderDetail = (
  api: PlatformApi,
  session: string,
  tradeNo: string,
): Promise<PlatformOrder> =>
  api.request('user/order/detail', PlatformOrder.fromJson, {
    session,
    query: { trade_no: tradeNo },
  })

export const orderStatus = (
  api: PlatformApi,
  session: string,
  tradeNo: string,
  signal?: AbortSignal,
): Promise<OrderStatus> =>
  api.request('user/order/check', OrderStatus.fromJson, {
    session,
    signal,
    query: { trade_no: tradeNo },
  })

/** Gives the trade number of the new order. */
export const createOrder = (
  api: PlatformApi,
  session: string,
  wish: Wish,
  quote: PlatformOrderQuote,
): Promise<string> =>
  api.request('user/order/save', filledText.fromJson, {
    session,
    data: {
      ...wishToJson(wish),
      expected_total_amount: quote.totalAmount,
      expected_quote: expected(quote),
    },
  })

/** Only the order itself tells whether it was cancelled. */
export const cancelOrder = (api: PlatformApi, session: string, tradeNo: string): Promise<void> =>
  api.send('user/order/cancel', () => {}, { session, data: { trade_no: tradeNo } })
