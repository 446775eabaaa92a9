import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { currentPageLabelProvider } from '../../state/view/navigation.ts'
import { platformAccountProvider } from './signed-in.ts'

/** Keeps what is known of the account current while the person can see it. */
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

  /** A first failure may be a moment without a network. Only when the second try fails too, the person is told. */
  async #renew(): Promise<void> {
    const account = this.notifier(platformAccountProvider)
    if (account.state.session === null || !this.read(appVisibleProvider)) return
    const isDone = await account.refreshIfStale({ quietly: !this.#hasRetried })
    // What they were told stays true until something works again.
    this.#hasRetried = !isDone || account.state.message !== null
    if (isDone || !this.mounted) return
    clearTimeout(this.#retry)
    this.#retry = setTimeout(() => void this.#renew(), 5000)
  }
}

export const accountUpkeepProvider = provide(AccountUpkeep)
