import { accountEmailProvider, sessionProvider } from '../account/session/signed-in.ts'
import { logFailure } from '../common/log/log.ts'
import { SharedTask } from '../common/tasks/shared-task.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { AsyncNotifier } from '../state/container/async-notifier.ts'
import { provide } from '../state/container/provide.ts'
import { type PlatformPlan, plans } from './records/plan.ts'

/** What the service sells to whoever is signed in, or to a guest. */
export class PlatformPlans extends AsyncNotifier<readonly PlatformPlan[]> {
  readonly #reloading = new SharedTask<void>()

  protected override load(): Promise<readonly PlatformPlan[]> {
    this.watch(accountEmailProvider)
    return this.#ask()
  }

  /** Joins whatever is being loaded. Never fails, and a failure takes no list away. */
  async reload(): Promise<void> {
    // The state tells the failure of that load.
    if (this.state.status === 'loading') await this.ready(platformPlansProvider).catch(() => {})
    else await this.#reloading.run(() => this.#loadAgain())
  }

  async #loadAgain(): Promise<void> {
    try {
      this.value = await this.#ask()
    } catch (error) {
      logFailure('Reloading the plans failed', error)
      if (!this.value) this.state = { status: 'failed', error }
    }
  }

  #ask(): Promise<readonly PlatformPlan[]> {
    return plans(this.read(platformApiProvider), this.read(sessionProvider))
  }
}

export const platformPlansProvider = provide(PlatformPlans)
