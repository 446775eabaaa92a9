import { accountEmailProvider } from '../../account/session/signed-in.ts'
import { logFailure } from '../../common/log/log.ts'
import { pause } from '../../common/tasks/pause.ts'
import { runningVpnOptionsProvider } from '../../connection/run-time.ts'
import { rootNavigatorProvider } from '../../elements/pages/root-navigator.ts'
import { startTimeProvider } from '../../state/connection.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { appVisibleProvider, initProvider, typingProvider } from '../../state/global-state.ts'
import { platformNotificationsProvider } from '../feed.ts'
import type { PlatformNotificationTrigger } from '../item.ts'
import { PlatformNotificationCheckQueue } from './check-queue.ts'

/** Checks for a notice to pop up after the launch, a sign-in and the start of a connection. */
class PopupChecks extends Notifier<void> {
  readonly #queue = new PlatformNotificationCheckQueue()
  /** Triggers that are postponed until the person has returned to the home page and types no more. */
  readonly #postponed = new Set<PlatformNotificationTrigger>()

  protected override build(): void {
    this.listen(accountEmailProvider, (email, previous) => {
      if (!email) this.#postponed.delete('login')
      else if (!previous) void this.#check('login')
    })
    // Ignores a connection that was started before a page reload, or that continues after a pause.
    let lastStart = performance.now()
    this.listen(runningVpnOptionsProvider, (running) => {
      const start = this.read(startTimeProvider)
      if (start === null) this.#postponed.delete('connect')
      if (!running || start === null || start <= lastStart) return
      lastStart = start
      void this.#check('connect')
    })
    this.onDispose(this.read(rootNavigatorProvider).follow(() => this.#resume()))
    for (const fact of [appVisibleProvider, typingProvider]) this.listen(fact, () => this.#resume())
    queueMicrotask(() => void this.#check('launch'))
  }

  async #check(trigger: PlatformNotificationTrigger): Promise<void> {
    if (!this.mounted) return
    if (!this.#queue.busy && !this.read(appVisibleProvider)) {
      // For example, a sign-in can end in another tab of the browser.
      if (!this.#isFree) this.#postponed.add(trigger)
      return
    }
    if (!this.#queue.request(trigger)) return
    try {
      if (trigger === 'launch') await this.#waitForInitialization()
      await pause(350)
      await this.#offer(trigger)
    } catch (failure) {
      logFailure('Showing a notice failed', failure)
    }
    const pending = this.#queue.complete()
    if (pending) void this.#check(pending)
    this.#resume()
  }

  async #waitForInitialization(): Promise<void> {
    for (let round = 0; round < 60 && this.mounted && !this.read(initProvider); round++) {
      await pause(100)
    }
  }

  async #offer(trigger: PlatformNotificationTrigger): Promise<void> {
    if (!this.mounted) return
    const feed = this.notifier(platformNotificationsProvider)
    // Fetches the feed even if a page covers the home page, because the bell needs it too.
    const item = await feed.nextPopup(trigger)
    if (!item) return
    const { showPopup } = await import('./dialog.tsx')
    if (!this.mounted || feed !== this.notifier(platformNotificationsProvider)) return
    if (!this.#isFree) return void this.#postponed.add(trigger)
    await Promise.all([
      feed.markPopupShown(item),
      showPopup({ read: this.read, notifier: this.notifier }, item),
    ])
  }

  #resume(): void {
    const [trigger] = this.#postponed
    if (!trigger || !this.mounted || this.#queue.busy || !this.#isFree) return
    if (!this.read(appVisibleProvider)) return
    this.#postponed.delete(trigger)
    void this.#check(trigger)
  }

  /** Whether no page covers the home page, and nobody types there. In a wide window, pages within a tab don't count. */
  get #isFree(): boolean {
    return this.read(rootNavigatorProvider).depth === 0 && !this.read(typingProvider)
  }
}

export const popupChecksProvider = provide(PopupChecks, { keepAlive: false })
