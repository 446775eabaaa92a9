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
 * Refreshes the account after payments that no payment page follows: of an order whose page was closed or reloaded, or
 * from another device. A person who still sees the old plan might buy again. See `payment/flow.md`.
 *
 * The state is the order whose plan is being loaded.
 */
class LeftOrder extends Notifier<PlatformOrder | null> {
  #session: string | null = null
  /** The trade numbers of orders that a payment page follows, or whose plan the account has. */
  readonly #settled = new Set<string>()
  #isFirstAnswer = true
  /** Whether there is an unfinished order that isn't settled, as far as is known. */
  #isFollowing = true
  readonly #polling = new Polling((signal) => this.#ask(signal))

  protected override build(): null {
    this.#session = this.watch(sessionProvider)
    this.onDispose(() => this.#polling.end())
    this.listen(appVisibleProvider, (isVisible) => {
      if (isVisible) void this.check()
      else this.#polling.pause()
    })
    this.listen(appFocusedProvider, (isFocused) => isFocused && void this.check())
    this.listen(currentPageLabelProvider, (label) => {
      if (this.#isFollowing || label === 'simpleStore') void this.check()
    })
    void this.check()
    return null
  }

  /** Called when the order's payment page closes. Requests the status, since the page's may be minutes old. */
  leave(tradeNo: string): void {
    this.#settled.delete(tradeNo)
    this.#isFollowing = true
    void this.check()
  }

  /** Called when a payment page begins to follow the order. */
  takeUp(tradeNo: string): void {
    this.#settled.add(tradeNo)
    // An account has one unfinished order at most.
    this.#isFollowing = false
    this.#polling.end()
  }

  /** Requests the orders at once, and polls while one has to be followed. Never throws. */
  async check(): Promise<void> {
    if (!this.mounted || this.#session === null) return
    this.#polling.begin()
    const asked = this.#polling.poll()
    if (!this.read(appVisibleProvider)) this.#polling.pause()
    await asked
  }

  /** Looks for a paid order in a list of the account's orders, whoever has requested it, and refreshes the plan. */
  async handleOrders(all: readonly PlatformOrder[]): Promise<void> {
    if (!this.mounted) return
    if (this.#isFirstAnswer) {
      const old = all.filter((order) => isActivated(order) && !wasJustPaid(order))
      for (const { tradeNo } of old) this.#settled.add(tradeNo)
      this.#isFirstAnswer = false
    }
    const left = all.filter(({ tradeNo }) => !this.#settled.has(tradeNo))
    this.#isFollowing = left.some(isUnfinished)
    const activated = left.filter(isActivated)
    if (activated.length === 0) return
    for (const { tradeNo } of activated) this.#settled.add(tradeNo)
    this.state = activated.find(({ status }) => status === 'completed') ?? null
    const hasArrived = await this.notifier(platformAccountProvider).refreshAnew()
    this.state = null
    if (hasArrived) {
      if (this.mounted) void this.notifier(platformPlansProvider).reload()
      return
    }
    // The next poll tries again.
    for (const { tradeNo } of activated) this.#settled.delete(tradeNo)
    this.#isFollowing = true
  }

  async #ask(signal: AbortSignal): Promise<void> {
    try {
      await this.handleOrders(await orders(this.read(platformApiProvider), this.#session!, signal))
    } catch (error) {
      if (!signal.aborted) logFailure('left order', error)
    }
    if (!signal.aborted && !this.#isFollowing) this.#polling.end()
  }
}

/** Whether the service has given the account what was ordered, as a plan or a credit. */
const isActivated = ({ status }: PlatformOrder): boolean =>
  status === 'completed' || status === 'credited'

/** Whether the account may have been loaded before this order's activation. After 15 minutes, it was refreshed. */
const wasJustPaid = ({ paidAt }: PlatformOrder): boolean =>
  paidAt !== null && serviceNow() / 1000 - paidAt < 900

export const leftOrderProvider = provide(LeftOrder)
