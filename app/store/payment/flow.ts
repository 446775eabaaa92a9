import { MessageException } from '../../common/exceptions.ts'
import { NotifierProvider } from '../../state/container/provider.ts'
import type { Scope } from '../../state/container/scope.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { userFacingErrorMessage } from '../../texts/user-facing-error-message.ts'
import { leftOrderProvider } from '../left-order.ts'
import { isUsable, settled } from '../records/checkout.ts'
import { isUnfinished, type PlatformOrder } from '../records/order.ts'
import { type PlatformPaymentMethod, totalInCents } from '../records/payment-method.ts'
import type { PlatformPlanPeriod } from '../records/period.ts'
import type { PlatformPlan } from '../records/plan.ts'
import { type OrderRequest, type PlatformOrderQuote, sameAmounts } from '../records/quote.ts'
import { FollowedOrder } from './followed-order.ts'
import {
  boundId,
  canStart,
  isOpen,
  isUnpaid,
  needsMethod,
  type PaymentState,
  selectMethod,
} from './state.ts'

/** The purpose of a payment page: to buy an offer or, with a trade number, to continue an order. */
export interface Purchase {
  readonly plan: PlatformPlan
  readonly period: PlatformPlanPeriod
  readonly tradeNo?: string
}

/** Returns a new payment flow with each call. It starts when it is first read, and ends with its last listener. */
export const paymentFlowProvider = (purchase: Purchase) =>
  new NotifierProvider((scope) => new PaymentFlow(scope, purchase), false)

/** Prices, places, checks out and cancels an order, by the rules of `flow.md`. No method throws. */
export class PaymentFlow extends FollowedOrder {
  readonly #wanted
  #questions = 0

  constructor(scope: Scope, wanted: Purchase) {
    super(scope)
    this.#wanted = wanted
  }

  protected override build(): PaymentState {
    this.state = super.build()
    if (this.#wanted.tradeNo === undefined)
      this.listen(leftOrderProvider, (order) => order && !this.state.busy && void this.prepare())
    void this.prepare()
    return this.state
  }

  /** Loads the order or the price: when the page opens, and again after a failure or a change. */
  async prepare(): Promise<void> {
    if (this.state.stage !== 'choosing') return
    const { tradeNo } = this.#wanted
    await this.#load(async (show) => {
      if (tradeNo !== undefined)
        return await this.#takeUp(await this.purchase.detail(tradeNo), show)
      // The plan of a former order is just being loaded. Another purchase would renew or replace it, so the page shows
      // that order.
      const arriving = this.read(leftOrderProvider)
      if (arriving) return await this.#takeUp(arriving, show)
      const orders = await this.purchase.orders()
      const { blockingOrder } = this.state
      const blocked = orders.find(({ tradeNo }) => tradeNo === blockingOrder?.tradeNo)
      if (blocked?.status === 'completed') return await this.#takeUp(blocked, show)
      show({ blockingOrder: orders.find(isUnfinished) ?? null, creating: false })
      await this.#price(show)
    })
  }

  async chooseCoupon(couponCode: string | null): Promise<void> {
    if (this.state.stage !== 'choosing' || this.state.busy) return
    this.set({ couponCode })
    await (this.state.creating ? this.prepare() : this.#load((show) => this.#price(show)))
  }

  /** Loads the payment methods again, if there were none or the order's own was missing. */
  loadMethods(): Promise<void> {
    return this.#load((show) => this.#findMethods(show))
  }

  chooseMethod(method: PlatformPaymentMethod): void {
    const bound = boundId(this.state)
    if (bound === null && !this.state.busy) this.set({ method })
    else if (bound !== null && bound !== method.id)
      this.set({ message: texts().storePaymentMethodLocked })
  }

  /** Places the order if that isn't done yet, checks it out, and opens its payment link. */
  async start(): Promise<void> {
    const { quote, method } = this.state
    if (!canStart(this.state) || quote === null) return
    let isCheckedOut = false
    await this.#act(async () => {
      try {
        const tradeNo = this.state.tradeNo ?? (await this.#place(quote, method))
        if (tradeNo === null) return
        await this.#checkOut(tradeNo, method)
        isCheckedOut = true
      } catch (error) {
        const { tradeNo, creating } = this.state
        if (tradeNo === null && !creating) await this.#load((show) => this.#price(show))
        throw error
      } finally {
        await this.readOrderAgain()
      }
    })
    if (isCheckedOut) await this.openPaymentLink()
  }

  async cancelOrder(): Promise<void> {
    const { tradeNo, busy, openingLink } = this.state
    if (tradeNo === null || busy || openingLink || !isUnpaid(this.state)) return
    await this.#act(async () => {
      if (!(await this.isStillUnpaid(tradeNo))) return
      try {
        await this.purchase.cancel(tradeNo)
      } finally {
        await this.readOrderAgain()
        await this.checkNow()
      }
      if (this.state.stage === 'cancelled') void this.refreshAccount()
    })
  }

  /**
   * Cancels the unpaid order that prevents this one, and loads the price again. If that order was paid meanwhile, the
   * page follows it to its end instead.
   */
  async replaceBlockingOrder(): Promise<void> {
    const { blockingOrder, busy } = this.state
    if (blockingOrder?.status !== 'unpaid' || busy) return
    const { tradeNo } = blockingOrder
    await this.#act(async () => {
      const cancelling = this.#cancelUnpaid(tradeNo)
      await cancelling.catch(() => {})
      const order = await this.purchase.detail(tradeNo)
      if (order.status === 'unpaid') {
        this.set({ blockingOrder: order, message: texts().storeUnfinishedOrder })
        // If the cancellation has failed, its error explains more than this message.
        return await cancelling
      }
      if (order.status !== 'cancelled') return await this.#load((show) => this.#takeUp(order, show))
      void this.refreshAccount()
      await this.prepare()
    })
  }

  async #cancelUnpaid(tradeNo: string): Promise<void> {
    if ((await this.purchase.status(tradeNo)) === 'unpaid') await this.purchase.cancel(tradeNo)
  }

  /** Loads data for the page. A later call makes `show` ignore the results of earlier ones. */
  async #load(read: (show: Show) => Promise<void>): Promise<void> {
    const question = ++this.#questions
    const show: Show = (changes) => {
      if (question === this.#questions) this.set(changes)
    }
    show({ loading: true, message: null })
    await read(show).catch((error: unknown) => show({ message: sentence(error) }))
    show({ loading: false })
  }

  /** Runs a change at the service, during which the page is `busy`. */
  async #act(action: () => Promise<void>): Promise<void> {
    this.set({ busy: true, message: null })
    await action().catch((error: unknown) => {
      // The failure no longer matters if the order was paid or cancelled meanwhile.
      if (this.state.stage === 'choosing' || isUnpaid(this.state))
        this.set({ message: sentence(error) })
    })
    this.set({ busy: false })
  }

  async #takeUp(order: PlatformOrder, show: Show): Promise<void> {
    const { tradeNo, quote } = order
    if (this.mounted) this.leftOrder.takeUp(tradeNo)
    show({ tradeNo, order, quote, blockingOrder: null, stage: 'waiting' })
    this.handleStatus(order.status === 'unknown' ? 'cancelled' : order.status, { announces: false })
    if (!isOpen(this.state)) return
    this.startPolling()
    if (isUnpaid(this.state) && needsMethod(this.state)) await this.#findMethods(show)
  }

  async #price(show: Show): Promise<void> {
    show({ quote: null })
    const quote = await this.purchase.preview(this.#orderRequest)
    show({ quote })
    if (quote.totalAmount > 0) await this.#findMethods(show)
  }

  async #findMethods(show: Show): Promise<void> {
    try {
      const methods = await this.purchase.paymentMethods()
      const method = selectMethod({ ...this.state, methods })
      show({ methods, method })
      if (methods.length === 0) show({ message: texts().storeNoPaymentMethods })
      else if (method === null) show({ message: texts().storeBoundPaymentUnavailable })
    } catch (error) {
      show({ methods: null, method: null })
      throw error
    }
  }

  /** Returns the trade number, or null if the price has changed and the person has to confirm it again. */
  async #place(
    seen: PlatformOrderQuote,
    method: PlatformPaymentMethod | null,
  ): Promise<string | null> {
    const { totalAmount } = seen
    const message = texts().storeQuoteChanged
    if (totalAmount > 0 && method) {
      const methods = await this.purchase.reloadPaymentMethods()
      const current = methods.find(({ id }) => id === method.id) ?? null
      this.set({ methods, method: current })
      if (!current || totalInCents(current, totalAmount) !== totalInCents(method, totalAmount)) {
        this.set({ message: current ? message : texts().storeNoPaymentMethods })
        return null
      }
    }
    const quote = await this.purchase.preview(this.#orderRequest)
    this.set({ quote })
    if (!sameAmounts(seen, quote)) {
      if (quote.totalAmount > 0 && !method) await this.loadMethods()
      this.set({ message })
      // The reason may be a plan that was bought on another device.
      void this.leftOrder.check()
      return null
    }
    this.set({ creating: true })
    const tradeNo = await this.purchase.create(this.#orderRequest, quote)
    if (this.mounted) this.leftOrder.takeUp(tradeNo)
    this.set({ tradeNo, stage: 'waiting', creating: false })
    return tradeNo
  }

  async #checkOut(tradeNo: string, method: PlatformPaymentMethod | null): Promise<void> {
    if (needsMethod(this.state)) this.set({ boundMethodId: method?.id ?? null })
    const checkout = await this.purchase.resume(tradeNo, method?.id ?? 0n)
    if (!isUsable(checkout)) throw new MessageException(texts().storePaymentInvalid)
    this.set({ checkout })
    if (!settled(checkout)) return this.startPolling()
    this.handleStatus('activating')
    await this.checkNow()
  }

  get #orderRequest(): OrderRequest {
    const { plan, period } = this.#wanted
    return { planId: plan.id, period, couponCode: this.state.couponCode }
  }
}

type Show = (changes: Partial<PaymentState>) => void

const texts = () => currentAppLocalizations.value
/** The sentence for an error. Don't log the error: its message may contain the coupon or payment data. */
const sentence = (error: unknown) => userFacingErrorMessage(error, texts())
