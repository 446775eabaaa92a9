import { platformAccountProvider, sessionProvider } from '../account/session/signed-in.ts'
import { logFailure } from '../common/log/log.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { serviceNow } from '../platform/service-clock.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { appFocusedProvider, appVisibleProvider } from '../state/global-state.ts'
import { currentPageLabelProvider } from '../state/view/navigation.ts'
import { Polling } from './payment/polling.ts'
import { platformPlansProvider } from './plans.ts'
import { isUnfinished, orders, type PlatformOrder } from './records/order.ts'

/**
 * Follows an unfinished order without an open payment page, for example after a reload. When the order is activated,
 * this refreshes the account, because a person who still sees the old plan might buy again. See `payment/flow.md`.
 */
class LeftOrder extends Notifier<void> {
  #session: string | null = null
  /** The order's trade number; null without such an order, and undefined until the account's orders are loaded. */
  #tradeNo: string | null | undefined
  readonly #polling = new Polling((signal) => this.#ask(signal))

  protected override build(): void {
    this.#session = this.watch(sessionProvider)
    this.onDispose(() => this.#polling.end())
    this.listen(appVisibleProvider, (isVisible) => {
      if (isVisible) void this.check()
      else this.#polling.pause()
    })
    this.listen(appFocusedProvider, (isFocused) => isFocused && void this.check())
    this.listen(currentPageLabelProvider, () => void this.check())
    void this.check()
  }

  /** Called when the order's payment page closes. Requests the status, since the page's may be minutes old. */
  leave(tradeNo: string): void {
    this.#tradeNo = tradeNo
    void this.check()
  }

  /** Called when a payment page opens for the order, and follows it from now on. */
  takeUp(tradeNo: string): void {
    if (this.#tradeNo !== tradeNo) return
    this.#tradeNo = null
    this.#polling.end()
  }

  /** Requests the orders at once, and polls while one is unfinished. Never throws. */
  async check(): Promise<void> {
    if (!this.mounted || this.#session === null || this.#tradeNo === null) return
    this.#polling.begin()
    const asked = this.#polling.poll()
    if (!this.read(appVisibleProvider)) this.#polling.pause()
    await asked
  }

  /** Evaluates the account's orders from any request. */
  async handleOrders(all: readonly PlatformOrder[]): Promise<void> {
    const isFirstAnswer = this.#tradeNo === undefined
    const left = all.find((order) =>
      isFirstAnswer ? wasJustPaid(order) : order.tradeNo === this.#tradeNo,
    )
    // An answer without the order is older than the order.
    if (!this.mounted || (this.#tradeNo && !left)) return
    this.#tradeNo = all.find(isUnfinished)?.tradeNo ?? null
    if (left?.status === 'completed' || left?.status === 'credited') {
      if (!(await this.notifier(platformAccountProvider).refreshAnew())) {
        // The next poll tries again.
        this.#tradeNo ??= left.tradeNo
        return
      }
      if (this.mounted) void this.notifier(platformPlansProvider).reload()
    }
    if (this.#tradeNo === null) this.#polling.end()
  }

  async #ask(signal: AbortSignal): Promise<void> {
    try {
      await this.handleOrders(await orders(this.read(platformApiProvider), this.#session!, signal))
    } catch (error) {
      if (!signal.aborted) logFailure('left order', error)
    }
  }
}

/** Whether the account may have been loaded before this order's activation. After 15 minutes, it was refreshed. */
const wasJustPaid = ({ paidAt }: PlatformOrder): boolean =>
  paidAt !== null && serviceNow() / 1000 - paidAt < 900

export const leftOrderProvider = provide(LeftOrder)
