import { logFailure } from '../../common/log/log.ts'
import { string, type ValueOf } from '../../common/records/kind.ts'
import { soundMapOf } from '../../common/records/lenient-kinds.ts'
import {
  lineKeyed,
  lineNamed,
  type PlatformLine,
  type PlatformLineCatalog,
} from '../../platform/operations/line-catalog.ts'
import type { LineKeys } from '../../profiles/account-answers.ts'
import type { Profile } from '../../profiles/profile.ts'
import { derive, hold, provide } from '../../state/container/provide.ts'
import { SessionNotes } from '../session/notes.ts'

/** The lines of the service as it listed them last; null while that is unknown. */
export const platformLinesProvider = hold<PlatformLineCatalog | null>(null)

/** The service's lines, by the names of their proxies in the core. */
export const listedLinesProvider = derive(
  ({ watch }): ReadonlyMap<string, PlatformLine> =>
    new Map(watch(platformLinesProvider)?.lines.map((line) => [line.name, line])),
)

/** Line keys by profile id and group name. */
const Choices = soundMapOf(soundMapOf(string))
type Choices = ValueOf<typeof Choices>

/**
 * The keys of the lines that the person has selected, by profile and group. A line keeps its key when the service
 * renames it.
 */
export class PlatformLineKeys extends SessionNotes<Choices> implements LineKeys {
  protected readonly key = 'lineKeys'
  protected readonly kind = Choices

  protected override build(): Choices {
    return new Map()
  }

  /** Notes the key of the selected line. A selection that is no line of the service deletes the noted key. */
  record(profileId: bigint, groupName: string, proxyName: string): void {
    const catalog = this.read(platformLinesProvider)
    if (catalog) this.#put(profileId, groupName, lineNamed(catalog, proxyName)?.key)
  }

  lineName(profileId: bigint, groupName: string): string | undefined {
    const catalog = this.read(platformLinesProvider)
    const key = this.state.get(`${profileId}`)?.get(groupName)
    return catalog && key ? lineKeyed(catalog, key)?.name : undefined
  }

  /** Notes the profile's selected lines. Unknown names are skipped: they may be former names of renamed lines. */
  sync({ id, selectedMap }: Profile): void {
    const catalog = this.read(platformLinesProvider)
    for (const [groupName, proxyName] of selectedMap) {
      const line = catalog && lineNamed(catalog, proxyName)
      if (line) this.#put(id, groupName, line.key)
    }
  }

  clear(): Promise<void> {
    return this.note(new Map())
  }

  #put(profileId: bigint, groupName: string, key: string | undefined): void {
    const known = this.state.get(`${profileId}`)
    if (key === '' || known?.get(groupName) === key) return
    const keys = new Map(known)
    if (key === undefined) keys.delete(groupName)
    else keys.set(groupName, key)
    this.note(new Map(this.state).set(`${profileId}`, keys)).catch((error) => {
      logFailure('line keys', error)
    })
  }
}

export const platformLineKeysProvider = provide(PlatformLineKeys)
