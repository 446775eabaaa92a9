import type { KeyStore } from '../../../device/key-store.ts'
import { stringifyJson } from '../../common/records/json.ts'
import { isVersion, parseObject } from './published-json.ts'

/** The version and digest of a published document. */
export interface Issue {
  readonly version: number
  readonly digest: string
}

/**
 * Remembers the newest issue of a document that was accepted. An older one is never accepted again, however well it is
 * signed, and neither is another one of the same version.
 */
export class RollbackFloor {
  readonly #keys: KeyStore
  readonly #key: string

  constructor(keys: KeyStore, key: string) {
    this.#keys = keys
    this.#key = key
  }

  async isSet(): Promise<boolean> {
    return (await this.#keys.read(this.#key)) !== undefined
  }

  /** False for every issue if the stored floor can't be read. */
  async allows({ version, digest }: Issue): Promise<boolean> {
    const text = await this.#keys.read(this.#key)
    if (text === undefined) return true
    const floor = readFloor(text)
    if (!isVersion(floor.version)) return false
    return version > floor.version || (version === floor.version && digest === floor.digest)
  }

  /** Stores the issue as the new floor. Call it only with one that `allows` accepts. */
  async raise({ version, digest }: Issue): Promise<void> {
    const text = stringifyJson({ version, digest })
    if ((await this.#keys.read(this.#key)) !== text) await this.#keys.write(this.#key, text)
  }
}

function readFloor(text: string) {
  try {
    return parseObject(text)
  } catch {
    return {}
  }
}
