import type { JsonObject } from '../../common/records/json.ts'
import { SharedTask } from '../../common/tasks/shared-task.ts'
import { AsyncNotifier } from '../../state/container/async-notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { platformApiProvider } from '../api-provider.ts'
import { registrationOptions } from './public-information.ts'

/** The service's public configuration, such as the available ways to sign in. */
export class PlatformPublicConfig extends AsyncNotifier<JsonObject> {
  readonly #asking = new SharedTask<JsonObject>()

  protected override load(): Promise<JsonObject> {
    return this.#ask()
  }

  /** Reloads the configuration. If that fails, the known one stays. */
  async refresh(): Promise<JsonObject> {
    const config = await this.#ask()
    if (this.mounted) this.value = config
    return config
  }

  /** Concurrent callers share one request. */
  #ask(): Promise<JsonObject> {
    return this.#asking.run(() => registrationOptions(this.read(platformApiProvider)))
  }
}

export const platformPublicConfigProvider = provide(PlatformPublicConfig)
