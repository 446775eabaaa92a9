import { logFailure } from '../../common/log/log.ts'
import { onBeat } from '../../common/tasks/beat.ts'
import { SharedTask } from '../../common/tasks/shared-task.ts'
import { platformInstallationProvider } from '../../platform/api-provider.ts'
import { heartbeat } from '../../platform/operations/devices.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { platformAccountProvider, sessionProvider } from './signed-in.ts'

/** Tells the service every three seconds that this device is online, and so learns soon when the session has ended. */
class Heartbeat extends Notifier<void> {
  readonly #beating = new SharedTask<void>()
  #isDeviceKnown = false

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
      await this.notifier(platformAccountProvider).ask(session, (api) =>
        heartbeat(api, session, fingerprint),
      )
      this.#isDeviceKnown = true
    } catch (error) {
      logFailure('heartbeat', error, 'debug')
    }
  }
}

export const heartbeatProvider = provide(Heartbeat)
