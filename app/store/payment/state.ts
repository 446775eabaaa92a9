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
  /** Polling has ended at its maximum. The order may still be paid or activated. */
  | 'timedOut'
  /** The plan is active, but this app doesn't have it yet. */
  | 'syncFailed'
  | 'settled'
  /** The service has turned the order into a credit. */
  | 'discounted'
  | 'cancelled'
  | 'accountChanged'

/** The state of a payment page. */
export interface PaymentState {
  readonly stage: PaymentStage
  readonly tradeNo: string | null
  /** The order as last loaded. `stage` may be more recent. */
  readonly order: PlatformOrder | null
  /** The amounts that the person sees and confirms. */
  readonly quote: PlatformOrderQuote | null
  readonly couponCode: string | null
  /** The payment methods; null until they are loaded, and after a failure. */
  readonly methods: readonly PlatformPaymentMethod[] | null
  readonly method: PlatformPaymentMethod | null
  /** The payment method of this page's checkout, which `order` may not contain yet. */
  readonly boundMethodId: bigint | null
  readonly checkout: PlatformCheckout | null
  /** An unfinished order of the account, which prevents a new one. */
  readonly blockingOrder: PlatformOrder | null
  /** The last failure, as a sentence for the person. */
  readonly message: string | null
  readonly paymentConfirmed: boolean
  /** The latest progress, which is announced in a dialog. */
  readonly announced: 'processing' | 'completed' | null
  /** Whether the device failed to open the payment link, so that the person has to open it. */
  readonly linkRefused: boolean

  /** Whether the order or its price is being loaded. */
  readonly loading: boolean
  /** Whether an order was sent, but not yet confirmed by the service. */
  readonly creating: boolean
  /** Whether an order is being placed, checked out, cancelled or replaced. */
  readonly busy: boolean
  readonly openingLink: boolean
  /** Whether the status is being requested outside of the regular polling. */
  readonly checking: boolean
  /** Whether the account is being refreshed after the payment. */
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

/** Whether there is an order whose status can still change. */
export const isOpen = ({ stage, collecting }: PaymentState): boolean =>
  !collecting && (stage === 'waiting' || stage === 'processing' || stage === 'timedOut')

/** Whether the person can't go back. They can while a price is loaded again, since nothing is under way then. */
export const mustStay = ({ busy, loading }: PaymentState): boolean => busy && !loading

export const isUnpaid = (state: PaymentState): boolean => isOpen(state) && !state.paymentConfirmed

const paymentExpired = ({ order }: PaymentState): boolean =>
  order !== null && paymentSecondsRemaining(order) === 0

const isPayable = (state: PaymentState): boolean => isUnpaid(state) && !paymentExpired(state)

/** Whether the balance doesn't cover the price, so that a payment method is needed. */
export const needsMethod = ({ quote }: PaymentState): boolean => (quote?.totalAmount ?? 0) > 0

/** The id of the payment method that the order is bound to; null if it is free to choose. */
export const boundId = ({ order, boundMethodId }: PaymentState): bigint | null =>
  order?.paymentId && order.paymentId > 0n ? order.paymentId : boundMethodId

/** Returns the loaded method that the order is bound to. An unbound order gets the selected one, or the first. */
export function selectMethod(state: PaymentState): PlatformPaymentMethod | null {
  const bound = boundId(state)
  const wanted = state.methods?.find(({ id }) => id === (bound ?? state.method?.id))
  return wanted ?? (bound === null ? state.methods?.[0] : null) ?? null
}

/** Whether the person can confirm the order, or continue to its payment. */
export const canStart = (state: PaymentState): boolean =>
  (state.stage === 'choosing' || isPayable(state)) &&
  !(state.busy || state.openingLink || state.loading || state.creating || state.blockingOrder) &&
  state.quote !== null &&
  (state.method !== null || !needsMethod(state))

export const paymentCode = (state: PaymentState): string | null =>
  state.checkout && isPayable(state) ? checkoutCode(state.checkout) : null

export const paymentUri = (state: PaymentState): string | null =>
  state.checkout && isPayable(state) ? checkoutUri(state.checkout) : null

/** The fee of the payment method, in cents. */
export function fee({ order, quote, method }: PaymentState): number {
  // An unpaid order contains the fee only once it is bound to a method.
  if (order && (order.paymentId || order.status !== 'unpaid')) return order.handlingAmount
  return method && quote && quote.totalAmount > 0
    ? handlingFeeInCents(method, quote.totalAmount)
    : 0
}
