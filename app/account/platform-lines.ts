import { compactError } from '../common/compact-error.ts'
import { stringifyJson } from '../common/json.ts'
import { mapOf, string, type ValueOf } from '../common/kind.ts'
import { commonPrint } from '../common/log.ts'
import { lineKeyed, lineNamed, type PlatformLineCatalog } from '../platform/line-catalog.ts'
import { platformConfigProvider } from '../platform/load-platform-config.ts'
import type { LineKeys } from '../profiles/account-answers.ts'
import type { Profile } from '../profiles/profile.ts'
import { deviceProvider } from '../state/device.ts'
import { Notifier } from '../state/notifier.ts'
import { hold, provide } from '../state/provide.ts'
import { accountKeys, readKept } from './account-keys.ts'

/** The lines of the service as it listed them last; null while that is unknown. */
export const platformLinesProvider = hold<PlatformLineCatalog | null>(null)

/** By the ids of profiles, and the names of their groups. */
const Choices = mapOf(mapOf(string))
type Choices = ValueOf<typeof Choices>

/**
 * The lines that the person has chosen, by profile and group, each by the key that stays when the service gives the line
 * another name. Kept until the person signs out.
 */
export class PlatformLineKeys extends Notifier<Choices> implements LineKeys {
  protected override build(): Choices {
    return new Map()
  }

  /** Takes up what an earlier start has kept. */
  async load(): Promise<void> {
    this.state = (await readKept(this.#keys, this.#key, Choices)) ?? this.state
  }

  /** Another choice than a line of the service is none that could be found again. */
  record(profileId: bigint, groupName: string, proxyName: string): void {
    const catalog = this.read(platformLinesProvider)
    if (catalog) this.#put(profileId, groupName, lineNamed(catalog, proxyName)?.key)
  }

  lineName(profileId: bigint, groupName: string): string | undefined {
    const catalog = this.read(platformLinesProvider)
    const key = this.state.get(`${profileId}`)?.get(groupName)
    return catalog && key ? lineKeyed(catalog, key)?.name : undefined
  }

  /** Notes the lines that are selected in the profile. A selection that names none may be a line under its old name. */
  sync({ id, selectedMap }: Profile): void {
    const catalog = this.read(platformLinesProvider)
    for (const [groupName, proxyName] of selectedMap) {
      const line = catalog && lineNamed(catalog, proxyName)
      if (line) this.#put(id, groupName, line.key)
    }
  }

  async clear(): Promise<void> {
    await this.#set(new Map())
  }

  #put(profileId: bigint, groupName: string, key: string | undefined): void {
    const known = this.state.get(`${profileId}`)
    if (key === '' || known?.get(groupName) === key) return
    const keys = new Map(known)
    if (key === undefined) keys.delete(groupName)
    else keys.set(groupName, key)
    this.#set(new Map(this.state).set(`${profileId}`, keys)).catch((error) => {
      commonPrint.log(`line keys: ${compactError(error)}`, 'warning')
    })
  }

  async #set(state: Choices): Promise<void> {
    this.state = state
    if (state.size > 0) await this.#keys.write(this.#key, stringifyJson(Choices.toJson(state)))
    else await this.#keys.remove(this.#key)
  }

  get #keys() {
    return this.read(deviceProvider).keys
  }

  get #key() {
    return accountKeys(this.read(platformConfigProvider).platformId).lineKeys
  }
}

export const platformLineKeysProvider = provide(PlatformLineKeys)
