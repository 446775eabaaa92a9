import { platformAccountProvider, sessionProvider } from '../account/session/signed-in.ts'
import { logFailure } from '../common/log/log.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { appFocusedProvider, appVisibleProvider } from '../state/global-state.ts'
import { currentPageLabelProvider } from '../state/view/navigation.ts'
import { platformPlansProvider } from './plans.ts'
import { isUnfinished, orders, type PlatformOrder } from './records/order.ts'

/**
 * The unfinished order that no payment page follows. It may be activated at any time, and who then still sees their old
 * plan buys again. So it is looked up whenever the person comes back or moves on, and never by a clock.
 */
class LeftOrder extends Notifier<void> {
  #session: string | null = null
  #tradeNo: string | null = null

  protected override build(): void {
    this.#session = this.watch(sessionProvider)
    this.listen(appVisibleProvider, () => void this.check())
    this.listen(appFocusedProvider, (isFocused) => isFocused && void this.check())
    this.listen(currentPageLabelProvider, () => void this.check())
  }

  /** Its page has closed. What that knew last may be minutes old. */
  leave(tradeNo: string): void {
    this.#tradeNo = tradeNo
    void this.check()
  }

  /** A page follows it from here on. */
  takeUp(tradeNo: string): void {
    if (this.#tradeNo === tradeNo) this.#tradeNo = null
  }

  /** Never fails: the next occasion asks again. */
  async check(): Promise<void> {
    if (!this.mounted || this.#session === null || this.#tradeNo === null) return
    if (!this.read(appVisibleProvider)) return
    try {
      await this.hear(await orders(this.read(platformApiProvider), this.#session))
    } catch (error) {
      logFailure('left order', error)
    }
  }

  /** Takes note of the account's orders, whoever asked for them. */
  async hear(all: readonly PlatformOrder[]): Promise<void> {
    const left = all.find(({ tradeNo }) => tradeNo === this.#tradeNo)
    // An answer without it is older than it.
    if (!this.mounted || (this.#tradeNo !== null && !left)) return
    this.#tradeNo = all.find(isUnfinished)?.tradeNo ?? null
    if (left?.status !== 'completed' && left?.status !== 'credited') return
    if (!(await this.notifier(platformAccountProvider).refreshAnew()))
      this.#tradeNo ??= left.tradeNo
    if (this.mounted) void this.notifier(platformPlansProvider).reload()
  }
}

export const leftOrderProvider = provide(LeftOrder)
