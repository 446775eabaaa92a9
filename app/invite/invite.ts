import { platformAccountProvider, sessionProvider } from '../account/session/signed-in.ts'
import { SharedTask } from '../common/tasks/shared-task.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { reportFailure } from '../texts/report-failure.ts'
import type { PlatformInviteOverview } from './records.ts'
import { platformInviteRewardSourceProvider } from './source.ts'

export interface PlatformInviteState {
  /** The last that has come. It stays while another is loaded, and when that fails. */
  readonly overview: PlatformInviteOverview | null
  /** Why the last load has failed. */
  readonly error: string | null
}

/** The person's code, rewards and results. Each session has a notifier of its own: no late answer reaches the next. */
export class PlatformInvite extends Notifier<PlatformInviteState> {
  readonly #load = new SharedTask<void>()

  protected override build(): PlatformInviteState {
    this.watch(sessionProvider)
    queueMicrotask(() => void this.refresh())
    return { overview: null, error: null }
  }

  /** Whoever asks meanwhile shares the answer. Never fails. */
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
      // The plan has grown or shrunk by the difference.
      if (overview.stats.grantedDays !== grantedDays)
        void this.notifier(platformAccountProvider).refreshAnew()
    } catch (failure) {
      if (this.mounted) this.change({ error: reportFailure('Loading the invitations', failure) })
    }
  }
}

export const platformInviteProvider = provide(PlatformInvite)
