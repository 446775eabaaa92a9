import { logFailure } from '../../common/log/log.ts'
import { onBeat } from '../../common/tasks/beat.ts'
import { SharedTask } from '../../common/tasks/shared-task.ts'
import { platformInstallationProvider } from '../../platform/api-provider.ts'
import { heartbeat } from '../../platform/operations/devices.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { platformAccountProvider, sessionProvider } from './signed-in.ts'
import { busy } from './state.ts'

/**
 * Tells the service every three seconds that this device is online, and so learns soon when the session has ended, and
 * when the service can be reached again.
 */
class Heartbeat extends Notifier<void> {
  readonly #beating = new SharedTask<void>()
  #isDeviceKnown = false
  /** Whether the next answer is a reason to refresh the account again, if that has failed. */
  #retries = true

  protected override build(): void {
    const session = this.watch(sessionProvider)
    if (session === null) return
    this.onDispose(onBeat(3000, () => void this.#beating.run(() => this.#beat(session))))
  }

  async #beat(session: string): Promise<void> {
    try {
      const fingerprint = this.#isDeviceKnown
        ? null
        : (await this.ready(platformInstallationProvider)).deviceFingerprint
      if (!this.mounted) return
      const account = this.notifier(platformAccountProvider)
      await account.ask(session, (api) => heartbeat(api, session, fingerprint))
      this.#isDeviceKnown = true
      // A running refresh has no message yet.
      if (busy(account.state)) return
      const hasFailed = account.state.message !== null
      // Retries only once: if that fails although the service answers, the network isn't the reason.
      if (hasFailed && this.#retries) void account.refresh()
      this.#retries = !hasFailed
    } catch (error) {
      this.#retries = true
      logFailure('heartbeat', error, 'debug')
    }
  }
}

export const heartbeatProvider = provide(Heartbeat)
