import { checkoutCode, checkoutUri, type PlatformCheckout } from '../records/checkout.ts'
import { type PlatformOrder, paymentSecondsRemaining } from '../records/order.ts'
import { handlingFeeInCents, type PlatformPaymentMethod } from '../records/payment-method.ts'
import type { PlatformOrderQuote } from '../records/quote.ts'

export type PaymentStage =
  /** There is no order yet. */
  | 'choosing'
  | 'waiting'
  /** Paid; the plan is being activated, or the account refreshed. */
  | 'processing'
  /** Nobody asks for the status any more. That says nothing of the order. */
  | 'timedOut'
  /** The plan is active, but this app doesn't have it yet. */
  | 'syncFailed'
  | 'settled'
  /** The service has made a credit of the order. */
  | 'discounted'
  | 'cancelled'
  | 'accountChanged'

/** All that a payment page shows. */
export interface PaymentState {
  readonly stage: PaymentStage
  readonly tradeNo: string | null
  /** As it was read last; the stage may be ahead of it. */
  readonly order: PlatformOrder | null
  /** The amounts that the person sees, and confirms. */
  readonly quote: PlatformOrderQuote | null
  readonly couponCode: string | null
  /** Null until they are loaded, and when that failed. */
  readonly methods: readonly PlatformPaymentMethod[] | null
  readonly method: PlatformPaymentMethod | null
  /** That of this page's checkout, which the order may not tell yet. */
  readonly boundMethodId: bigint | null
  readonly checkout: PlatformCheckout | null
  /** An unfinished order of the account, in the way of a new one. */
  readonly blockingOrder: PlatformOrder | null
  /** What went wrong last, for the person to read. */
  readonly message: string | null
  readonly paymentConfirmed: boolean
  /** The latest good news, which is told in a dialog. */
  readonly announced: 'processing' | 'completed' | null
  /** The machine couldn't open the link, so the person has to. */
  readonly linkRefused: boolean

  /** The order or its price is being read. */
  readonly loading: boolean
  /** An order was sent, and it isn't known yet whether it was placed. */
  readonly creating: boolean
  /** An order is being placed, checked out, cancelled or replaced. */
  readonly busy: boolean
  readonly openingLink: boolean
  /** The status is being asked for out of turn. */
  readonly checking: boolean
  /** The account is being refreshed after the payment. */
  readonly collecting: boolean
}

export const opening: PaymentState = {
  stage: 'choosing',
  tradeNo: null,
  order: null,
  quote: null,
  couponCode: null,
  methods: null,
  method: null,
  boundMethodId: null,
  checkout: null,
  blockingOrder: null,
  message: null,
  paymentConfirmed: false,
  announced: null,
  linkRefused: false,
  loading: true,
  creating: false,
  busy: false,
  openingLink: false,
  checking: false,
  collecting: false,
}

/** Whether there is an order of which the service has more to tell. */
export const isOpen = ({ stage, collecting }: PaymentState): boolean =>
  !collecting && (stage === 'waiting' || stage === 'processing' || stage === 'timedOut')

export const isUnpaid = (state: PaymentState): boolean => isOpen(state) && !state.paymentConfirmed

const paymentExpired = ({ order }: PaymentState): boolean =>
  order !== null && paymentSecondsRemaining(order) === 0

const isPayable = (state: PaymentState): boolean => isUnpaid(state) && !paymentExpired(state)

/** Whether anything is left to pay beyond the balance. */
export const needsMethod = ({ quote }: PaymentState): boolean => (quote?.totalAmount ?? 0) > 0

/** The method that the order can only be paid with. */
export const boundId = ({ order, boundMethodId }: PaymentState): bigint | null =>
  order?.paymentId && order.paymentId > 0n ? order.paymentId : boundMethodId

/** Among the loaded methods: the bound one and no other; else the one that was chosen, or the first. */
export function selectMethod(state: PaymentState): PlatformPaymentMethod | null {
  const bound = boundId(state)
  const wanted = state.methods?.find(({ id }) => id === (bound ?? state.method?.id))
  return wanted ?? (bound === null ? state.methods?.[0] : null) ?? null
}

/** Whether the person can confirm the order, or go on to pay it. */
export const canStart = (state: PaymentState): boolean =>
  (state.stage === 'choosing' || isPayable(state)) &&
  !(state.busy || state.openingLink || state.loading || state.creating || state.blockingOrder) &&
  state.quote !== null &&
  (state.method !== null || !needsMethod(state))

export const paymentCode = (state: PaymentState): string | null =>
  state.checkout && isPayable(state) ? checkoutCode(state.checkout) : null

export const paymentUri = (state: PaymentState): string | null =>
  state.checkout && isPayable(state) ? checkoutUri(state.checkout) : null

/** The fee that is charged, or was. */
export function fee({ order, quote, method }: PaymentState): number {
  // An unpaid order tells it only once it is bound to a method.
  if (order && (order.paymentId || order.status !== 'unpaid')) return order.handlingAmount
  return method && quote && quote.totalAmount > 0
    ? handlingFeeInCents(method, quote.totalAmount)
    : 0
}
