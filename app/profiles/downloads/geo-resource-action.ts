import type { Json } from '../../common/records/json.ts'
import { boolean, string } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import {
  type GeoResource,
  geoResourceFromJson,
  updatingKey,
} from '../../core/reports/geo-resource.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { updatingKeysProvider } from '../../state/updating-keys.ts'

/** The core's event at the beginning and the end of an update of its geo data. */
const GeoUpdate = record({ type: string, updating: boolean })

/** Shows which geo data the core is updating. */
export class GeoResourceAction extends Notifier<void> {
  readonly #tokens = new Map<GeoResource, symbol>()

  protected override build(): void {
    // When the core ends, so do its updates. `updatingKeysProvider` removes their keys itself.
    this.listen(coreStatusProvider, (status) => {
      if (status !== 'connected') this.#tokens.clear()
    })
  }

  handleCoreUpdate(update: Json): void {
    const { type, updating } = GeoUpdate.fromJson(update)
    const resource = geoResourceFromJson(type.toLowerCase())
    const updatingKeys = this.notifier(updatingKeysProvider)
    const token = this.#tokens.get(resource)
    if (updating && !token) {
      this.#tokens.set(resource, updatingKeys.start(updatingKey(resource), 'core'))
    } else if (!updating && token) {
      this.#tokens.delete(resource)
      updatingKeys.stop(updatingKey(resource), token)
    }
  }
}

export const geoResourceActionProvider = provide(GeoResourceAction)
