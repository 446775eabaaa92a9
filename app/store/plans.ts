import { accountEmailProvider, sessionProvider } from '../account/session/signed-in.ts'
import { logFailure } from '../common/log/log.ts'
import { SharedTask } from '../common/tasks/shared-task.ts'
import { platformApiProvider } from '../platform/api-provider.ts'
import { AsyncNotifier } from '../state/container/async-notifier.ts'
import { provide } from '../state/container/provide.ts'
import { type PlatformPlan, plans } from './records/plan.ts'

/** The plans that the service offers to the signed-in account or to a guest. */
export class PlatformPlans extends AsyncNotifier<readonly PlatformPlan[]> {
  readonly #reloading = new SharedTask<void>()

  protected override load(): Promise<readonly PlatformPlan[]> {
    this.watch(accountEmailProvider)
    return this.#ask()
  }

  /** Loads the plans again, or waits for a running load. Never throws. After a failure, the former plans stay. */
  async reload(): Promise<void> {
    // A failure of the running load isn't thrown here, because the state contains it.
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
