import { fromSeconds, isPlausible } from '../../common/date-time.ts'
import { bigint, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { filledText } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../../platform/api.ts'
import { serviceNow } from '../../platform/service-clock.ts'
import { cents } from './money.ts'
import { PlatformPlanPeriod } from './period.ts'
import { PlatformPlan } from './plan.ts'
import { expected, type OrderRequest, orderRequestToJson, PlatformOrderQuote } from './quote.ts'

const statuses = ['unpaid', 'activating', 'cancelled', 'completed', 'credited', 'unknown'] as const

/** The status of an order, which the API gives as an index of the list above. */
const OrderStatus = integer.through(
  (number) => statuses[number] ?? 'unknown',
  (status) => statuses.indexOf(status),
)
export type OrderStatus = ValueOf<typeof OrderStatus>

/** An order of an account. The API's times are in seconds since the epoch. */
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
    /** The payment deadline. */
    expiresAt: integer.orNull,
    paidAt: integer.orNull,
  },
  {
    keys: snakeCase,
    names: { paymentName: 'payment' },
    upgrade: (json) => ({ ...json, quote: json }),
  },
)
export interface PlatformOrder extends ValueOf<typeof PlatformOrder> {}

/** An account with such an order can't place another. */
export const isUnfinished = ({ status }: PlatformOrder): boolean =>
  status === 'unpaid' || status === 'activating'

/** The payment deadline of an unpaid order; null if it is unknown, and for any other order. */
export function paymentDeadline({ status, expiresAt, createdAt }: PlatformOrder): number | null {
  if (status !== 'unpaid') return null
  const created = ifPlausible(createdAt) ?? 0
  return ifPlausible(expiresAt) ?? (created > 0 ? created + 900 : null)
}

const ifPlausible = (seconds: number | null): number | null =>
  seconds !== null && isPlausible(fromSeconds(seconds)) ? seconds : null

/** The seconds until the payment deadline. */
export function paymentSecondsRemaining(order: PlatformOrder, now = serviceNow()): number | null {
  const deadline = paymentDeadline(order)
  return deadline === null ? null : Math.max(0, Math.ceil((deadline * 1000 - now) / 1000))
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

/** Returns the trade number of the new order. */
export const createOrder = (
  api: PlatformApi,
  session: string,
  request: OrderRequest,
  quote: PlatformOrderQuote,
): Promise<string> =>
  api.request('user/order/save', filledText.fromJson, {
    session,
    data: {
      ...orderRequestToJson(request),
      expected_total_amount: quote.totalAmount,
      expected_quote: expected(quote),
    },
  })

/** Requests the cancellation. Load the order to find out whether it was cancelled. */
export const cancelOrder = (api: PlatformApi, session: string, tradeNo: string): Promise<void> =>
  api.send('user/order/cancel', () => {}, { session, data: { trade_no: tradeNo } })
