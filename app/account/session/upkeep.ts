import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { currentPageLabelProvider } from '../../state/view/navigation.ts'
import { platformAccountProvider } from './signed-in.ts'

/** Refreshes the account while the app is visible. */
class AccountUpkeep extends Notifier<void> {
  #retry: ReturnType<typeof setTimeout> | undefined
  #hasRetried = false

  protected override build(): void {
    const clock = setInterval(() => void this.#renew(), 900_000)
    this.onDispose(() => {
      clearInterval(clock)
      clearTimeout(this.#retry)
    })
    this.listen(appVisibleProvider, () => {
      this.#hasRetried = false
      void this.#renew()
    })
    this.listen(currentPageLabelProvider, (page) => {
      if (page === 'simpleConnection' || page === 'simpleMe') void this.#renew()
    })
  }

  /** Refreshes a stale account. Only a second failure is shown: the first may be a short loss of the network. */
  async #renew(): Promise<void> {
    const account = this.notifier(platformAccountProvider)
    if (account.state.session === null || !this.read(appVisibleProvider)) return
    const isDone = await account.refreshIfStale({ quietly: !this.#hasRetried })
    // Once a failure is shown, further ones are shown too, until a refresh succeeds.
    this.#hasRetried = !isDone || account.state.message !== null
    if (isDone || !this.mounted) return
    clearTimeout(this.#retry)
    this.#retry = setTimeout(() => void this.#renew(), 5000)
  }
}

export const accountUpkeepProvider = provide(AccountUpkeep)
