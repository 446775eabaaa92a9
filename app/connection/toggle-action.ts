/*
 * Switches the connection on or off and keeps the outcome as state that others can watch. `toggle`
 * picks the direction from `isStartProvider`, marks the state as loading, and hands the work to
 * the setup action. Switching on goes through `#connect`, which first makes sure that a line is
 * selected. Errors from either direction end up in the state as `failed`, where they stay until a
 * connection starts, the profile changes or the next attempt begins.
 */
import { MessageException } from '../common/exceptions.ts'
import { logFailure } from '../common/log/log.ts'
import { selectedProxyNameProvider, simpleCurrentGroupProvider } from '../lines/groups.ts'
import { isStartProvider } from '../state/connection.ts'
import type { Async } from '../state/container/async-notifier.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { coreSetupProvider } from './setup/core-setup.ts'
import { setupActionProvider } from './setup/setup-action.ts'

/** Connects and disconnects. The state is the result of the last attempt. */
export class SimpleConnectionAction extends Notifier<Async<void>> {
  protected override build(): Async<void> {
    const forgetFailure = () => {
      // Only a failure is replaced, so a `loading` state survives when `isStartProvider` changes
      // in the middle of an attempt.
      if (this.state.status === 'failed') this.state = done
    }
    // A successful connection clears an earlier failure.
    this.listen(isStartProvider, (isStart) => isStart && forgetFailure())
    // Another current profile clears the failure too, as after signing out.
    this.listen(currentProfileIdProvider, forgetFailure)
    return done
  }

  async toggle(): Promise<void> {
    // A second call during an attempt is dropped, not queued.
    if (this.state.status === 'loading') return
    // This is the wanted state, the opposite of the current one.
    const running = !this.read(isStartProvider)
    this.state = { status: 'loading' }
    try {
      if (running) await this.#connect()
      else await this.#setup.setRunning(false)
      this.state = done
    } catch (error) {
      logFailure('Connecting or disconnecting failed', error)
      this.state = { status: 'failed', error }
    }
  }

  async #connect(): Promise<void> {
    const texts = currentAppLocalizations.value
    // The setup reports errors through `onFailure` and its outcome as a boolean. The first
    // reported error is thrown, and the general message serves only when none was reported.
    const failures: unknown[] = []
    const onFailure = (error: unknown) => failures.push(error)
    const orFail = (isDone: boolean) => {
      if (!isDone) throw failures[0] ?? new MessageException(texts.simpleConnectionFailed)
    }
    if (!this.#hasLine() && !(await this.notifier(coreSetupProvider).isCurrent())) {
      // The core has no lines yet, for example after a launch that skipped the setup.
      orFail(await this.#setup.applyProfile({ onFailure }))
    }
    // Checked again, because applying the profile can succeed and still leave no group or no
    // selected proxy.
    if (!this.#hasLine()) throw new MessageException(texts.platformConfigUnavailable)
    orFail(await this.#setup.setRunning(true, { initialize: true, onFailure }))
  }

  get #setup() {
    return this.notifier(setupActionProvider)
  }

  #hasLine(): boolean {
    const group = this.read(simpleCurrentGroupProvider)
    return group !== null && this.read(selectedProxyNameProvider(group.name)) !== null
  }
}

const done: Async<void> = { status: 'ready', value: undefined }

export const simpleConnectionActionProvider = provide(SimpleConnectionAction)
