import { appChannel, type Channels } from '../../../device/channels.ts'
import { SystemDownloadException } from '../../common/exceptions.ts'
import { logFailure } from '../../common/log/log.ts'
import { followChannel } from '../../common/machine/follow-channel.ts'
import { bigint, boolean, integer, type Kind, string } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { pause } from '../../common/tasks/pause.ts'
import { unlessAborted } from '../../common/tasks/unless-aborted.ts'
import { withTimeout } from '../../common/tasks/with-timeout.ts'
import { Notifier } from '../container/notifier.ts'
import { derive, provide } from '../container/provide.ts'
import { askAppChannel } from './app-channel.ts'
import { deviceProvider } from './device.ts'
import { versionProvider } from './facts.ts'

/** Functions that only phones have. A result is undefined when the phone doesn't answer. */
export class App {
  readonly #channels: Channels

  constructor(channels: Channels) {
    this.#channels = channels
  }

  /** Returns the installer's result code. */
  installPackage(path: string): Promise<number | undefined> {
    return this.#ask(integer, 'installPackage', { path })
  }

  /** Downloads a file by the system's download service, which continues while the app is in the background. */
  async downloadFile(
    download: { url: string; path: string; title: string; userAgent: string },
    signal = new AbortController().signal,
    onProgress?: (received: number, total: number | undefined) => void,
  ): Promise<void> {
    const id = await this.#ask(bigint, 'enqueueDownload', download).catch((error: unknown) => {
      logFailure('System download unavailable', error)
    })
    if (id === undefined) throw new SystemDownloadException()
    for (;;) {
      await unlessAborted(signal, pause(500))
      const state = await this.#ask(SystemDownload, 'queryDownload', { id })
      if (!state) throw new SystemDownloadException()
      onProgress?.(state.received, state.total > 0 ? state.total : undefined)
      if (state.status === downloadStatus.successful) return
      if (state.status === downloadStatus.failed)
        throw new SystemDownloadException(state.reason ?? undefined)
    }
  }

  /** Cancels the app's downloads and deletes their files. */
  async clearDownloads(): Promise<void> {
    await this.#channels.call(appChannel, 'clearDownloads')
  }

  getDeviceFingerprint(): Promise<string | undefined> {
    const fail = () => Promise.reject(new Error('The phone did not tell its fingerprint'))
    return withTimeout(this.#ask(string, 'getDeviceFingerprint'), fail, 2000)
  }

  /** Opens the system's settings for this app. */
  openAppSettings(): Promise<boolean | undefined> {
    return this.#ask(boolean, 'openAppSettings')
  }

  /** Sends the app to the background. */
  async moveTaskToBack(): Promise<void> {
    await this.#channels.call(appChannel, 'moveTaskToBack')
  }

  /** Hides or shows the app in the list of recent apps. */
  async hideFromRecentTasks(hidden: boolean): Promise<void> {
    await this.#channels.call(appChannel, 'hideFromRecentTasks', { hidden })
  }

  /** Sets the shortcuts of the app's icon on the home screen. */
  async initShortcuts(labels: { start: string; stop: string; toggle: string }): Promise<void> {
    await this.#channels.call(appChannel, 'initShortcuts', labels)
  }

  #ask<T>(kind: Kind<T>, method: string, options?: object): Promise<T | undefined> {
    return askAppChannel(this.#channels, kind, method, options)
  }
}

const SystemDownload = record({
  status: integer.or(0),
  received: integer.or(0),
  total: integer.or(0),
  reason: integer.orNull,
})
const downloadStatus = { successful: 8, failed: 16 }

/** The functions of a phone; null on any other device. */
export const appProvider = derive(
  ({ read }) => {
    const { channels } = read(deviceProvider)
    return read(versionProvider) > 0 ? new App(channels) : null
  },
  { keepAlive: true },
)

/** Whether a keyboard floats over the app, and covers a part of it. */
class FloatingIme extends Notifier<boolean> {
  protected override build(): boolean {
    const { channels } = this.read(deviceProvider)
    const stop = followChannel(channels, appChannel, ({ method, argument }) => {
      if (method === 'floatingImeChanged') this.state = argument === true
    })
    this.onDispose(stop)
    return false
  }
}
export const floatingImeProvider = provide(FloatingIme, { keepAlive: false })
