import { SharedTask } from '../../common/tasks/shared-task.ts'
import { PlatformApiException } from '../../platform/api-exception.ts'
import {
  devices,
  PlatformDeviceSummary,
  revokeDevice,
  without,
} from '../../platform/operations/devices.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { platformAccountProvider, sessionProvider } from '../session/signed-in.ts'

export interface PlatformDevicesState {
  /** Null until it has been loaded. */
  readonly summary: PlatformDeviceSummary | null
  readonly loading: boolean
  /** Why the last load has failed. */
  readonly error: string | null
  /** The id of the device that is being signed out. */
  readonly removingId: bigint | null
  /** Why the last removal has failed. */
  readonly removalError: string | null
}

/** Undefined until the plan is known; null without one. */
const planIdProvider = derive(({ watch }) => watch(platformAccountProvider).subscription?.planId)

/** "gone" means that the device had been signed out already. */
export type PlatformDeviceRemoval = 'removed' | 'gone' | 'failed'

/** The devices on which the account is signed in. Each session begins with a list of its own. */
export class PlatformDevices extends Notifier<PlatformDevicesState> {
  #session: string | null = null
  readonly #load = new SharedTask<void>()

  protected override build(): PlatformDevicesState {
    this.#session = this.watch(sessionProvider)
    this.onDispose(() => this.#load.drop())
    // Another plan may allow another number of devices.
    this.listen(planIdProvider, (_, former) => {
      if (former !== undefined) void this.reload()
    })
    queueMicrotask(() => void this.refresh())
    return { summary: null, loading: false, error: null, removingId: null, removalError: null }
  }

  /** Loads the list. Concurrent callers share one request. */
  async refresh(): Promise<void> {
    const session = this.#session
    if (session !== null && this.mounted)
      await this.#load.run((signal) => this.#ask(session, signal))
  }

  /** Loads the list after a change, and drops a running request, whose answer may be older than the change. */
  reload(): Promise<void> {
    this.#load.drop()
    return this.refresh()
  }

  /** Signs another device out; one at a time. */
  async revoke(id: bigint): Promise<PlatformDeviceRemoval> {
    const session = this.#session
    if (session === null || this.state.removingId !== null) return 'failed'
    this.change({ removingId: id, removalError: null })
    let removal: PlatformDeviceRemoval = 'removed'
    try {
      await this.notifier(platformAccountProvider).ask(session, (api) =>
        revokeDevice(api, session, id),
      )
    } catch (failure) {
      const isGone = failure instanceof PlatformApiException && failure.code === 'DEVICE_NOT_FOUND'
      if (!isGone) {
        this.change({ removingId: null, removalError: reportFailure('Removing a device', failure) })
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
    try {
      const summary = await this.notifier(platformAccountProvider).ask(session, (api) =>
        devices(api, session, signal),
      )
      if (!signal.aborted) this.change({ summary, error: null, loading: false })
    } catch (failure) {
      if (signal.aborted) return
      this.change({ error: reportFailure('Loading the devices', failure), loading: false })
    }
  }
}

export const platformDevicesProvider = provide(PlatformDevices)
