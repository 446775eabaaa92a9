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

/** The same by the names that they have in the core. */
export const listedLinesProvider = derive(
  ({ watch }): ReadonlyMap<string, PlatformLine> =>
    new Map(watch(platformLinesProvider)?.lines.map((line) => [line.name, line])),
)

/** By the ids of profiles, and the names of their groups. */
const Choices = soundMapOf(soundMapOf(string))
type Choices = ValueOf<typeof Choices>

/**
 * The lines that the person has chosen, by profile and group, each by the key that stays when the service gives the line
 * another name.
 */
export class PlatformLineKeys extends SessionNotes<Choices> implements LineKeys {
  protected readonly key = 'lineKeys'
  protected readonly kind = Choices

  protected override build(): Choices {
    return new Map()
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
