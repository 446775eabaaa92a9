import { stringifyJson } from '../../common/records/json.ts'
import type { Kind } from '../../common/records/kind.ts'
import { platformConfigProvider } from '../../platform/config/load.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { accountKeys, readKept } from './token-keys.ts'

/** Data about the account that stays in the machine's secure store until the person signs out. */
export abstract class SessionNotes<T extends { readonly size: number }> extends Notifier<T> {
  protected abstract readonly key: 'profileIds' | 'lineKeys'
  protected abstract readonly kind: Kind<T>

  /** Loads what an earlier start has stored. */
  async load(): Promise<void> {
    const notes = await readKept(this.#keys, this.#key, this.kind)
    if (notes) this.state = notes
  }

  protected async note(notes: T): Promise<void> {
    this.state = notes
    if (notes.size === 0) await this.#keys.remove(this.#key)
    else await this.#keys.write(this.#key, stringifyJson(this.kind.toJson(notes)))
  }

  get #keys() {
    return this.read(deviceProvider).keys
  }

  get #key() {
    return accountKeys(this.read(platformConfigProvider).platformId)[this.key]
  }
}
