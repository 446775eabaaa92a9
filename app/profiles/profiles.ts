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

/** All profiles in the person's order. Changes show at once, and are written afterwards. */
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

  /** Makes the profile's label unique. */
  labeled(profile: Profile): Profile {
    return optimizeLabel(this.state, profile)
  }

  /** Stores the profile with a unique label, and renames it in the custom profiles that refer to it. */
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

  /** Shows and stores the profiles in this order. Called at each start, so a failed write is only logged. */
  reorder(profiles: readonly Profile[]): void {
    const next = profiles.map((profile, order) => ({ ...profile, order }))
    // A write that fails restores this state.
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
   * Runs `work`, and changes the custom profiles with the function that it returns, in one transaction. So `work` can
   * rename what these profiles refer to.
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

  /** Shows the next list and stores the changed profiles, in one transaction with the given work. */
  #show(next: readonly Profile[], changed: readonly Profile[], work?: Work): void {
    void this.#writes.write(next, () => this.#store(changed, work))
  }

  #store(changed: readonly Profile[], work?: Work): Promise<void> {
    // Stores the latest versions, as a profile may have been changed again or deleted meanwhile.
    const put = (rows: Connection) => {
      const latest = changed.flatMap(({ id }) => getProfile(this.state, id) ?? [])
      return profilesTable.put(rows, latest)
    }
    // Sent at once without a transaction, so it is carried out even if the page is closed now.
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

/** The profiles that differ from those at the same index before. */
const changes = (before: readonly Profile[], after: readonly Profile[]): Profile[] =>
  after.filter((profile, index) => !sameContent(profile, before[index]))

/** Returns the list with the profile added, at its place in the order. */
function insert(profiles: readonly Profile[], profile: Profile): Profile[] {
  const next = profiles.findIndex((other) => compareProfiles(other, profile) >= 0)
  return profiles.toSpliced(next < 0 ? profiles.length : next, 0, profile)
}

export const profilesProvider = provide(Profiles)

/** The profile with the id; null when there is none. */
export const profileProvider = family((id: bigint | null) =>
  derive(({ watch }) => watch(profilesProvider).find((profile) => profile.id === id) ?? null),
)

/** The ids of the profiles that custom ones can use as proxy providers, by label. */
export const profileProvidersProvider = derive(({ watch }) => {
  const others = watch(profilesProvider).filter(({ type }) => type !== 'custom')
  return new Map(others.map((profile) => [realLabel(profile), profile.id]))
})
