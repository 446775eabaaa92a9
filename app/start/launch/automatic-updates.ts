/*
 * Reading the provider starts a loop: a timer fires, profiles and then resources are updated, and
 * the next timer is set. Rounds can't overlap, since the pause begins only when both updates have
 * settled.
 */
import { logFailure } from '../../common/log/log.ts'
import { resourcesActionProvider } from '../../profiles/downloads/resources-action.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'

/** Updates profiles and resources that are due, every 20 minutes. A failure is only logged. */
class AutomaticUpdates extends Notifier<void> {
  #timer: ReturnType<typeof setTimeout> | undefined

  protected override build(): void {
    this.onDispose(() => clearTimeout(this.#timer))
    this.#schedule()
  }

  #schedule(): void {
    this.#timer = setTimeout(() => void this.#run(), 1200 * 1000)
  }

  async #run(): Promise<void> {
    const { notifier } = this
    const failed = (error: unknown) => logFailure('Automatic update failed', error)
    // Each update has its own `catch`, so a failure of the first neither skips the second nor ends
    // the loop.
    await notifier(profilesActionProvider).autoUpdateProfiles().catch(failed)
    await notifier(resourcesActionProvider).autoUpdate().catch(failed)
    // If disposal happens during a round, there is no pending timer to clear, and this check ends
    // the loop.
    if (this.mounted) this.#schedule()
  }
}

export const automaticUpdatesProvider = provide(AutomaticUpdates)
