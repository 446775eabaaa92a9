import { platformAccountProvider, sessionProvider } from '../account/session/signed-in.ts'
import { SharedTask } from '../common/tasks/shared-task.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { reportFailure } from '../texts/report-failure.ts'
import type { PlatformInviteOverview } from './records.ts'
import { platformInviteRewardSourceProvider } from './source.ts'

export interface PlatformInviteState {
  /** The last overview that was loaded. It stays while a newer one is loading, and if that fails. */
  readonly overview: PlatformInviteOverview | null
  /** Why the last load has failed. */
  readonly error: string | null
}

/** The person's invitation code, rewards and statistics. Each session has its own notifier. */
export class PlatformInvite extends Notifier<PlatformInviteState> {
  readonly #load = new SharedTask<void>()

  protected override build(): PlatformInviteState {
    this.watch(sessionProvider)
    queueMicrotask(() => void this.refresh())
    return { overview: null, error: null }
  }

  /** Loads the overview. Concurrent callers share one request. Never throws. */
  async refresh(): Promise<void> {
    if (!this.mounted || this.read(sessionProvider) === null) return
    await this.#load.run(() => this.#ask())
  }

  async #ask(): Promise<void> {
    this.change({ error: null })
    try {
      const overview = await this.read(platformInviteRewardSourceProvider).overview()
      if (!this.mounted) return
      const { grantedDays } = (this.state.overview ?? overview).stats
      this.state = { overview, error: null }
      // A change of the granted days has changed the plan's expiry too.
      if (overview.stats.grantedDays !== grantedDays)
        void this.notifier(platformAccountProvider).refreshAnew()
    } catch (failure) {
      if (this.mounted) this.change({ error: reportFailure('Loading the invitations', failure) })
    }
  }
}

export const platformInviteProvider = provide(PlatformInvite)
