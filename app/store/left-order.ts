import { platformAccountProvider, sessionProvider } from '../account/session/signed-in.ts'
import { logFailure } from '../common/log/log.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { appFocusedProvider, appVisibleProvider } from '../state/global-state.ts'
import { currentPageLabelProvider } from '../state/view/navigation.ts'
import { Polling } from './payment/polling.ts'
import { platformPlansProvider } from './plans.ts'
import { isUnfinished, orders, type PlatformOrder } from './records/order.ts'

/**
 * The unfinished order that no payment page follows: its page was closed, or went with a reload or a restart of the app.
 * It may be activated at any time, and who then still sees their old plan buys again. See `payment/flow.md`.
 */
class LeftOrder extends Notifier<void> {
  #session: string | null = null
  /** Undefined until the orders of the account are known. */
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

  /** Its page has closed. What that knew last may be minutes old. */
  leave(tradeNo: string): void {
    this.#tradeNo = tradeNo
    void this.check()
  }

  /** A page follows it from here on. */
  takeUp(tradeNo: string): void {
    if (this.#tradeNo !== tradeNo) return
    this.#tradeNo = null
    this.#polling.end()
  }

  /** Asks at once, and goes on asking as long as there is something to wait for. Never fails. */
  async check(): Promise<void> {
    if (!this.mounted || this.#session === null || this.#tradeNo === null) return
    this.#polling.begin()
    const asked = this.#polling.poll()
    if (!this.read(appVisibleProvider)) this.#polling.pause()
    await asked
  }

  /** Takes note of the account's orders, whoever asked for them. */
  async hear(all: readonly PlatformOrder[]): Promise<void> {
    const isFirstAnswer = this.#tradeNo === undefined
    const left = all.find((order) =>
      isFirstAnswer ? wasJustPaid(order) : order.tradeNo === this.#tradeNo,
    )
    // An answer without it is older than it.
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
      await this.hear(await orders(this.read(platformApiProvider), this.#session!, signal))
    } catch (error) {
      if (!signal.aborted) logFailure('left order', error)
    }
  }
}

/** Whether the account may have been read before the order was activated. What is older, its upkeep has renewed. */
const wasJustPaid = ({ paidAt, serverTime, receivedAtMs }: PlatformOrder): boolean =>
  paidAt !== null && (serverTime ?? receivedAtMs / 1000) - paidAt < 900

export const leftOrderProvider = provide(LeftOrder)
