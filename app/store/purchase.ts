/*
 * Carries a purchase of the signed-in account from the preview to the order, its payment and its
 * status or cancellation. Each operation reads the session anew and passes it to a request
 * function of the records. The payment methods are the only data kept here, tied to the session
 * that loaded them, and a counter keeps outdated answers out of that cache. Creating an order
 * lists the existing ones first, which also informs the notifier of the left order.
 */
import { accountEmailProvider, sessionProvider } from '../account/session/signed-in.ts'
import { MessageException } from '../common/exceptions.ts'
import { PlatformApiException } from '../platform/api-exception.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { leftOrderProvider } from './left-order.ts'
import { checkout, type PlatformCheckout } from './records/checkout.ts'
import {
  cancelOrder,
  createOrder,
  isUnfinished,
  type OrderStatus,
  orderDetail,
  orderStatus,
  orders,
  type PlatformOrder,
} from './records/order.ts'
import { type PlatformPaymentMethod, paymentMethods } from './records/payment-method.ts'
import { type OrderRequest, type PlatformOrderQuote, previewOrder } from './records/quote.ts'

/** The order operations of the signed-in account. Each method throws the API's errors, and throws for guests. */
export class PlatformPurchase extends Notifier<void> {
  /**
   * `at` comes from `performance.now()`, so changes to the system clock don't affect the age.
   */
  #methods: { session: string; at: number; list: readonly PlatformPaymentMethod[] } | undefined
  /**
   * Grows with each clearing, so a load can tell whether the cache was cleared while it ran.
   */
  #methodsDropped = 0

  protected override build(): void {
    this.listen(accountEmailProvider, () => this.#clearMethods())
  }

  async orders(): Promise<readonly PlatformOrder[]> {
    const leftOrder = this.notifier(leftOrderProvider)
    const all = await orders(this.#api, this.#requireToken())
    // Not awaited, so the caller gets the list without waiting for the handler.
    void leftOrder.handleOrders(all)
    return all
  }

  async detail(tradeNo: string): Promise<PlatformOrder> {
    return await orderDetail(this.#api, this.#requireToken(), tradeNo)
  }

  /** Returns the payment methods, cached for five minutes. An empty list isn't cached. */
  async paymentMethods(): Promise<readonly PlatformPaymentMethod[]> {
    const known = this.#methods
    // The token is required even when a list is cached, so a guest gets an error and not the
    // former account's list.
    if (known?.session === this.#requireToken() && performance.now() - known.at < 300_000)
      return known.list
    return await this.reloadPaymentMethods()
  }

  async reloadPaymentMethods(): Promise<readonly PlatformPaymentMethod[]> {
    const session = this.#requireToken()
    const dropped = this.#clearMethods()
    const list = await paymentMethods(this.#api, session)
    // If two reloads overlap, they hold for example 1 and 2. Only the one with 2 stores its list,
    // in whatever order the answers arrive, but both return theirs.
    if (dropped === this.#methodsDropped && list.length > 0) {
      this.#methods = { session, at: performance.now(), list }
    }
    return list
  }

  async preview(request: OrderRequest): Promise<PlatformOrderQuote> {
    return await previewOrder(this.#api, this.#requireToken(), request)
  }

  /** Places an order for the confirmed amounts, and returns its trade number. Throws if another order is unfinished. */
  async create(request: OrderRequest, quote: PlatformOrderQuote): Promise<string> {
    const session = this.#requireToken()
    const earlier = await this.orders()
    const texts = currentAppLocalizations.value
    // The account can change while the orders load. Without this check, the order would still go
    // out with the session read at the start.
    if (this.read(sessionProvider) !== session) {
      throw new PlatformApiException(texts.platformSessionInvalid, { sessionEnded: true })
    }
    if (earlier.some(isUnfinished)) throw new MessageException(texts.storeUnfinishedOrder)
    return await createOrder(this.#api, session, request, quote)
  }

  async resume(tradeNo: string, methodId: bigint): Promise<PlatformCheckout> {
    return await checkout(this.#api, this.#requireToken(), tradeNo, methodId)
  }

  async status(tradeNo: string, signal?: AbortSignal): Promise<OrderStatus> {
    return await orderStatus(this.#api, this.#requireToken(), tradeNo, signal)
  }

  /**
   * The result says nothing about the outcome; `detail` shows the status afterwards.
   */
  async cancel(tradeNo: string): Promise<void> {
    await cancelOrder(this.#api, this.#requireToken(), tradeNo)
  }

  /**
   * Runs before the first await of each operation, so a guest's call fails without a request.
   */
  #requireToken(): string {
    const session = this.read(sessionProvider)
    if (session !== null) return session
    const { platformLoginRequired } = currentAppLocalizations.value
    throw new PlatformApiException(platformLoginRequired, { sessionEnded: true })
  }

  /**
   * Returns the new count, which a reload compares after its request.
   */
  #clearMethods(): number {
    this.#methods = undefined
    return ++this.#methodsDropped
  }

  get #api() {
    return this.read(platformApiProvider)
  }
}

export const platformPurchaseProvider = provide(PlatformPurchase)
