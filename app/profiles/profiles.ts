import { withStack } from '../common/log/compact-error.ts'
import { logFailure } from '../common/log/log.ts'
import { sameContent } from '../common/records/same-content.ts'
import { SerialTaskScheduler } from '../common/tasks/serial-task-scheduler.ts'
import type { Connection } from '../database/connection.ts'
import { renamedProxyProviders } from '../settings/profile-overrides.ts'
import { Notifier } from '../state/container/notifier.ts'
import { derive, family, provide } from '../state/container/provide.ts'
import { databaseProvider } from '../state/machine/database.ts'
import { renameUse } from './custom/proxy-groups-table.ts'
import { getProfile, optimizeLabel, type Profile, realLabel } from './profile.ts'
import {
  compareProfiles,
  customIds,
  deleteProfile,
  profilesTable,
  queryProfiles,
} from './profiles-table.ts'
import { OptimisticWrites } from './stored/optimistic-writes.ts'

/** All profiles in the person's order. A change shows at once; the writes follow one after another. */
export class Profiles extends Notifier<readonly Profile[]> {
  readonly #queue = new SerialTaskScheduler()
  readonly #writes = new OptimisticWrites<Profile>(this.read, {
    query: queryProfiles,
    get: () => this.state,
    set: (profiles) => {
      this.state = profiles
    },
  })

  protected override build(): readonly Profile[] {
    const fail = (error: unknown) => logFailure('Reading the profiles failed', withStack(error))
    this.onDispose(this.#writes.follow(fail))
    return []
  }

  /** The profile with a label that no other one has. */
  labeled(profile: Profile): Profile {
    return optimizeLabel(this.state, profile)
  }

  /** Stores the profile under a label of its own. Custom profiles that draw on it learn its new name. */
  put(profile: Profile): void {
    const labeled = this.labeled(profile)
    const old = getProfile(this.state, labeled.id)
    if (!old) return this.#show(insert(this.state, labeled), [labeled])
    const next = this.state.with(this.state.indexOf(old), labeled)
    const [oldName, newName] = [realLabel(old), realLabel(labeled)]
    if (labeled.type === 'custom' || newName === oldName) return this.#show(next, [labeled])
    const names = new Map([[oldName, newName]])
    const renamed = rewriteCustom(next, (custom) => ({
      ...custom,
      overrides: renamedProxyProviders(custom.overrides, names),
    }))
    this.#show(renamed, [...changes(next, renamed), labeled], async (transaction) =>
      renameUse(transaction, await transaction.get(customIds()), newName, oldName),
    )
  }

  /** Shows the profiles in this order, and keeps it. Each start does so: when it can't be stored, nobody has lost a change. */
  reorder(profiles: readonly Profile[]): void {
    const next = profiles.map((profile, order) => ({ ...profile, order }))
    // What a failed write goes back to.
    this.state = profiles
    this.#writes
      .tryToWrite(next, () => this.#store(changes(profiles, next)))
      .catch((error: unknown) => logFailure('Numbering the profiles failed', withStack(error)))
  }

  /** Deletes the profile, and with it all that belongs to it in the database. */
  del(id: bigint): Promise<void> {
    const next = this.state.filter((profile) => profile.id !== id)
    return this.#writes.tryToWrite(next, () =>
      this.#transaction((transaction) => deleteProfile(transaction, id)),
    )
  }

  /**
   * Works on what custom profiles refer to, then changes them by the function that this gives, if it gives one. All of
   * it is kept, or nothing when something fails.
   */
  rewriteCustom(work: (transaction: Connection) => Promise<Rewrite | undefined>): Promise<void> {
    return this.#writes.track((show) =>
      this.#transaction(async (transaction) => {
        const rewrite = await work(transaction)
        if (!rewrite) return
        const stored = await transaction.get(queryProfiles())
        const listed = this.state
        const unlisted = stored.filter(({ id }) => !getProfile(listed, id))
        const next = rewriteCustom(listed, rewrite)
        show(next)
        await profilesTable.put(transaction, [
          ...changes(listed, next),
          ...changes(unlisted, rewriteCustom(unlisted, rewrite)),
        ])
      }),
    )
  }

  /** Shows the next list and stores what changed in it, after other work on what refers to it. */
  #show(next: readonly Profile[], changed: readonly Profile[], work?: Work): void {
    void this.#writes.write(next, () => this.#store(changed, work))
  }

  #store(changed: readonly Profile[], work?: Work): Promise<void> {
    // By then there may be a later version, or none.
    const put = (rows: Connection) => {
      const latest = changed.flatMap(({ id }) => getProfile(this.state, id) ?? [])
      return profilesTable.put(rows, latest)
    }
    // A single statement is on its way at once, and is carried out although the page may be closed now.
    if (!work) return put(this.read(databaseProvider))
    return this.#transaction(async (transaction) => {
      await work(transaction)
      await put(transaction)
    })
  }

  #transaction<T>(work: (transaction: Connection) => Promise<T>): Promise<T> {
    return this.#queue.run(() => this.read(databaseProvider).transaction(work))
  }
}

type Work = (transaction: Connection) => Promise<void>
type Rewrite = (custom: Profile) => Profile

const rewriteCustom = (profiles: readonly Profile[], rewrite: Rewrite): Profile[] =>
  profiles.map((profile) => (profile.type === 'custom' ? rewrite(profile) : profile))

/** The profiles of a list that were others before at the same places. */
const changes = (before: readonly Profile[], after: readonly Profile[]): Profile[] =>
  after.filter((profile, index) => !sameContent(profile, before[index]))

/** The list with another profile at its place in the order. */
function insert(profiles: readonly Profile[], profile: Profile): Profile[] {
  const next = profiles.findIndex((other) => compareProfiles(other, profile) >= 0)
  return profiles.toSpliced(next < 0 ? profiles.length : next, 0, profile)
}

export const profilesProvider = provide(Profiles)

/** Null when there is none with that id. */
export const profileProvider = family((id: bigint | null) =>
  derive(({ watch }) => watch(profilesProvider).find((profile) => profile.id === id) ?? null),
)

/** The profiles that custom ones can draw proxies from: ids by what they are called. */
export const profileProvidersProvider = derive(({ watch }) => {
  const others = watch(profilesProvider).filter(({ type }) => type !== 'custom')
  return new Map(others.map((profile) => [realLabel(profile), profile.id]))
})
