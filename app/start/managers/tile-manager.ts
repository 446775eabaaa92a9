/*
 * Listens to the tile's channel and starts the connection on the method 'start'; other methods are
 * ignored. Listening ends with the notifier.
 */
import { followChannel } from '../../common/machine/follow-channel.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { deviceProvider } from '../../state/machine/device.ts'

/** Connects when the person taps the app's tile in the phone's quick settings. */
export class TileManager extends Notifier<void> {
  protected override build(): void {
    const { channels } = this.read(deviceProvider)
    const stop = followChannel(channels, 'net.velora.client/tile', ({ method }) => {
      const start = () => this.notifier(setupActionProvider).setRunning(true)
      // `start` is handed over as a function, so the connection starts inside the task runner and
      // not before it.
      if (method === 'start') void this.notifier(taskRunnerProvider).safeRun(start)
    })
    this.onDispose(stop)
  }
}

export const tileManagerProvider = provide(TileManager)
