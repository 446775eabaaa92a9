import { endedSession, PlatformApiException } from '../../platform/api-exception.ts'
import { platformApiProvider } from '../../platform/api-provider.ts'
import {
  devices,
  PlatformDeviceSummary,
  revokeDevice,
  without,
} from '../../platform/operations/devices.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { platformAccountProvider, sessionProvider } from '../session/signed-in.ts'

export interface PlatformDevicesState {
  /** Null until it has been loaded. */
  readonly summary: PlatformDeviceSummary | null
  readonly loading: boolean
  /** Why the last load has failed. */
  readonly error: string | null
  /** Of the device that is being signed out. */
  readonly removingId: bigint | null
  /** Why the last removal has failed. */
  readonly removalError: string | null
}

/** It is "gone" when somebody else was quicker. */
export type PlatformDeviceRemoval = 'removed' | 'gone' | 'failed'

/** The devices on which the account is signed in. Each session begins with a list of its own. */
export class PlatformDevices extends Notifier<PlatformDevicesState> {
  #session: string | null = null
  #load: { readonly abort: () => void; readonly done: Promise<void> } | undefined

  protected override build(): PlatformDevicesState {
    this.#session = this.watch(sessionProvider)
    this.onDispose(() => this.#load?.abort())
    queueMicrotask(() => void this.refresh())
    return { summary: null, loading: false, error: null, removingId: null, removalError: null }
  }

  /** Whoever asks meanwhile shares the answer. */
  async refresh(): Promise<void> {
    if (this.#session === null || !this.mounted) return
    if (!this.#load) {
      const load = new AbortController()
      this.#load = { abort: () => load.abort(), done: this.#ask(this.#session, load.signal) }
    }
    await this.#load.done
  }

  /** After a change: a load that began before it would bring back what is past. */
  reload(): Promise<void> {
    this.#load?.abort()
    this.#load = undefined
    return this.refresh()
  }

  /** Signs another device out; one at a time. */
  async revoke(id: bigint): Promise<PlatformDeviceRemoval> {
    const session = this.#session
    if (session === null || this.state.removingId !== null) return 'failed'
    this.change({ removingId: id, removalError: null })
    let removal: PlatformDeviceRemoval = 'removed'
    try {
      await revokeDevice(this.read(platformApiProvider), session, id)
    } catch (failure) {
      const isGone = failure instanceof PlatformApiException && failure.code === 'DEVICE_NOT_FOUND'
      if (!isGone) {
        const removalError = await this.#explain('Removing a device', failure, session)
        this.change({ removingId: null, removalError })
        return 'failed'
      }
      removal = 'gone'
    }
    if (!this.mounted) return 'failed'
    const { summary } = this.state
    this.change({ removingId: null, summary: summary && without(summary, id) })
    void this.reload()
    return removal
  }

  async #ask(session: string, signal: AbortSignal): Promise<void> {
    this.change({ loading: true, removalError: null })
    let outcome: Partial<PlatformDevicesState>
    try {
      outcome = {
        summary: await devices(this.read(platformApiProvider), session, signal),
        error: null,
      }
    } catch (failure) {
      if (signal.aborted) return
      outcome = { error: await this.#explain('Loading the devices', failure, session) }
    }
    if (signal.aborted) return
    this.#load = undefined
    this.change({ ...outcome, loading: false })
  }

  async #explain(what: string, failure: unknown, session: string): Promise<string | null> {
    if (!endedSession(failure)) return reportFailure(what, failure)
    if (this.mounted) await this.notifier(platformAccountProvider).sessionEnded(session, failure)
    return null
  }
}

export const platformDevicesProvider = provide(PlatformDevices)
