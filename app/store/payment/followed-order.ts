import { platformAccountProvider, sessionProvider } from '../../account/session/signed-in.ts'
import { MessageException } from '../../common/exceptions.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { appFocusedProvider, appVisibleProvider } from '../../state/global-state.ts'
import { outsideProvider } from '../../state/machine/outside.ts'
import { currentPageLabelProvider } from '../../state/view/navigation.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { leftOrderProvider } from '../left-order.ts'
import { platformPlansProvider } from '../plans.ts'
import { type PlatformPurchase, platformPurchaseProvider } from '../purchase.ts'
import type { OrderStatus } from '../records/order.ts'
import { Polling } from './polling.ts'
import { isOpen, isUnpaid, opening, type PaymentState, paymentUri, selectMethod } from './state.ts'

/** The part of a payment after the order was placed, which follows the order's status to its end. See `flow.md`. */
export abstract class FollowedOrder extends Notifier<PaymentState> {
  protected readonly leftOrder = this.notifier(leftOrderProvider)
  readonly #session = this.read(sessionProvider)
  readonly #polling = new Polling(
    (signal) => this.#poll(signal),
    () => this.set({ stage: 'timedOut' }),
  )
  #checks = 0

  protected override build(): PaymentState {
    this.onDispose(() => {
      this.#polling.end()
      const { tradeNo, stage, collecting } = this.state
      if (tradeNo !== null && (isOpen(this.state) || collecting || stage === 'syncFailed'))
        this.leftOrder.leave(tradeNo)
    })
    this.listen(appVisibleProvider, (isVisible) => {
      if (isVisible) void this.checkNow()
      else this.#polling.pause()
    })
    // The payment page may be in another window, while this one stays visible.
    this.listen(appFocusedProvider, (isFocused) => isFocused && void this.checkNow())
    // In a wide window, the page stays open in its tab while the person is in another.
    this.listen(currentPageLabelProvider, () => void this.checkNow())
    this.listen(sessionProvider, (session) => {
      if (session === this.#session) return
      this.#polling.end()
      this.state = { ...accountChanged, tradeNo: this.state.tradeNo }
    })
    return this.#session === null ? accountChanged : opening
  }

  /** Requests the status at once, and continues polling. */
  async checkNow(): Promise<void> {
    if (!isOpen(this.state) || (this.state.checking && this.#polling.isRunning)) return
    const check = ++this.#checks
    this.set({ checking: true })
    this.startPolling()
    await this.#polling.poll()
    if (check === this.#checks) this.set({ checking: false })
  }

  async openPaymentLink(): Promise<void> {
    const { tradeNo, openingLink, busy } = this.state
    if (tradeNo === null || paymentUri(this.state) === null || openingLink || busy) return
    this.set({ openingLink: true, message: null })
    try {
      const link = (await this.isStillUnpaid(tradeNo)) ? paymentUri(this.state) : null
      if (link !== null) this.set({ linkRefused: !(await this.#open(link)) })
    } catch {
      this.#sayNotConfirmed()
    }
    this.set({ openingLink: false })
  }

  /** Refreshes the account again, if that has failed after the payment. */
  async retrySync(): Promise<void> {
    if (this.state.stage === 'syncFailed') await this.#collect()
  }

  /** Changes the state, unless the page is closed or the account has changed. Always use this instead of `change`. */
  protected set(changes: Partial<PaymentState>): void {
    if (this.#isLive) this.change(changes)
  }

  /** The order operations. Throws if the page is closed or the account has changed, so that no step continues then. */
  protected get purchase(): PlatformPurchase {
    if (this.#isLive) return this.notifier(platformPurchaseProvider)
    throw new MessageException(currentAppLocalizations.value.platformSessionInvalid)
  }

  /** Updates the stage after a status from any answer. An older status never takes the stage back. */
  protected handleStatus(status: OrderStatus, { announces = true } = {}): void {
    if (!this.#isLive || !isOpen(this.state) || status === 'unpaid' || status === 'unknown') return
    if (status === 'activating') {
      if (!this.state.paymentConfirmed) this.set({ paymentConfirmed: true, message: null })
      this.set({ stage: 'processing', announced: announces ? 'processing' : null })
      if (!this.#polling.isRunning) this.startPolling()
      return
    }
    this.#polling.end()
    if (status === 'completed') {
      void this.#collect()
      if (announces) this.set({ announced: 'completed' })
    } else {
      this.set({ stage: status === 'credited' ? 'discounted' : 'cancelled', message: null })
      if (status === 'credited') void this.refreshAccount()
    }
    if (this.state.order?.status !== status) void this.readOrderAgain()
  }

  /** Requests the current status, since the last one polled may be minutes old. */
  protected async isStillUnpaid(tradeNo: string): Promise<boolean> {
    const status = await this.purchase.status(tradeNo)
    this.handleStatus(status)
    return this.#isLive && status === 'unpaid' && isUnpaid(this.state)
  }

  protected startPolling(): void {
    if (!this.#isLive || !isOpen(this.state)) return
    this.set({ stage: this.state.paymentConfirmed ? 'processing' : 'waiting' })
    if (this.read(appVisibleProvider)) this.#polling.begin()
  }

  /** Loads the order again for its fee and times. A failure is ignored, because the page works without them. */
  protected async readOrderAgain(): Promise<void> {
    const { tradeNo } = this.state
    if (tradeNo === null) return
    try {
      const order = await this.purchase.detail(tradeNo)
      if (order.status === 'unpaid' && this.state.order && this.state.order.status !== 'unpaid')
        return
      this.set({ order, quote: order.quote })
      this.set({ method: selectMethod(this.state) })
      this.handleStatus(order.status)
    } catch {
      // The status is polled separately, and a failure of that is shown.
    }
  }

  /** Refreshes the account. Returns whether that has succeeded. */
  protected async refreshAccount(): Promise<boolean> {
    return this.#isLive && (await this.notifier(platformAccountProvider).refreshAnew())
  }

  get #isLive(): boolean {
    return this.mounted && this.state.stage !== 'accountChanged'
  }

  async #poll(signal: AbortSignal): Promise<void> {
    const { tradeNo } = this.state
    if (tradeNo === null) return
    try {
      const status = await this.purchase.status(tradeNo, signal)
      const { storePaymentTimeout } = currentAppLocalizations.value
      if (this.state.message === storePaymentTimeout) this.set({ message: null })
      this.handleStatus(status)
    } catch {
      if (!signal.aborted) this.#sayNotConfirmed()
    }
  }

  #sayNotConfirmed(): void {
    if (!isOpen(this.state) || this.state.message !== null) return
    this.set({ message: currentAppLocalizations.value.storePaymentTimeout })
  }

  async #collect(): Promise<void> {
    this.set({ stage: 'processing', collecting: true, paymentConfirmed: true, message: null })
    const isSynced = await this.refreshAccount()
    this.set({ stage: isSynced ? 'settled' : 'syncFailed', collecting: false })
    if (this.#isLive) void this.notifier(platformPlansProvider).reload()
  }

  /** Opens the payment link. Returns whether that has succeeded. The error isn't logged: it may contain the link. */
  #open(link: string): Promise<boolean> {
    return this.notifier(outsideProvider)
      .open(link)
      .then(
        () => true,
        () => false,
      )
  }
}

const accountChanged: PaymentState = { ...opening, stage: 'accountChanged', loading: false }
