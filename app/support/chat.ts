/*
 * Fetches the support page for the current session and publishes it as loading, failed or ready.
 * Each attempt has its own abort signal and writes its result only while that signal is intact, so
 * a late answer can't replace a newer state. A change of session ends in the failed state, and the
 * page comes back only when `prepare` is called again.
 */
import { sessionProvider } from '../account/session/signed-in.ts'
import { logFailure } from '../common/log/log.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { supportPage } from '../platform/operations/support.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { preferencesProvider } from '../state/machine/preferences.ts'

export type ChatState =
  | { readonly status: 'loading' | 'failed' }
  | { readonly status: 'ready'; readonly origin: string; readonly html: string }

/** The support chat's page. It belongs to one session and ends with it. */
class SupportChat extends Notifier<ChatState> {
  /**
   * Belongs to the latest attempt. It starts with a controller that nobody uses, so there is
   * something to abort from the beginning.
   */
  #asking = new AbortController()

  protected override build(): ChatState {
    this.onDispose(() => this.#asking.abort())
    this.listen(sessionProvider, () => this.#fail())
    // Runs synchronously as far as its first `await`, so the state is set before the next line
    // returns it.
    void this.prepare()
    return this.state
  }

  async prepare(): Promise<void> {
    this.#asking.abort()
    const { signal } = (this.#asking = new AbortController())
    const session = this.read(sessionProvider)
    this.state = { status: 'loading' }
    try {
      const api = this.read(platformApiProvider)
      const appVersion = this.read(packageInfoProvider).version
      const html = await supportPage(api, this.read(preferencesProvider), {
        session,
        appVersion,
        signal,
      })
      const origin = api.config.supportOrigin ?? api.endpoints.current
      if (!signal.aborted) this.state = { status: 'ready', origin, html }
    } catch (error) {
      // Whoever aborted this attempt has taken over the state: a newer `prepare` set it to
      // loading, or `#fail` to failed. Writing here would overwrite that.
      if (signal.aborted) return
      logFailure('Support session preparation failed', error)
      this.#fail()
    }
  }

  #fail(): void {
    // Without this, a request still under way when the session changes could turn the failed state
    // into ready.
    this.#asking.abort()
    this.state = { status: 'failed' }
  }
}

export const supportChatProvider = provide(SupportChat, { keepAlive: false })
