import type { JsonObject } from '../../common/records/json.ts'
import { AsyncNotifier } from '../../state/container/async-notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { platformApiProvider } from '../api-provider.ts'
import { registrationOptions } from './public-information.ts'

/** What the service tells everybody of itself, and of how people can sign in. */
export class PlatformPublicConfig extends AsyncNotifier<JsonObject> {
  #asking: Promise<JsonObject> | undefined

  protected override load(): Promise<JsonObject> {
    return this.#ask()
  }

  /** Asks again. When that fails, what was known goes on. */
  async refresh(): Promise<JsonObject> {
    const config = await this.#ask()
    if (this.mounted) this.value = config
    return config
  }

  /** Whoever asks meanwhile shares the answer. */
  #ask(): Promise<JsonObject> {
    this.#asking ??= registrationOptions(this.read(platformApiProvider)).finally(() => {
      this.#asking = undefined
    })
    return this.#asking
  }
}

export const platformPublicConfigProvider = provide(PlatformPublicConfig)
