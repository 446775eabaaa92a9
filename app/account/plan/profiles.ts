import { isDue } from '../../common/date-time.ts'
import { bigint } from '../../common/records/kind.ts'
import { soundListOf } from '../../common/records/lenient-kinds.ts'
import type { PlatformSubscription } from '../../platform/operations/subscription.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { getProfile, normalProfile, usualUpdateDuration } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import { connectionControlProvider } from '../../state/connection.ts'
import { provide } from '../../state/container/provide.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import { SessionNotes } from '../session/notes.ts'

/** The ids of the profiles that were made from the account's subscriptions. Signing out deletes these profiles. */
class PlatformProfiles extends SessionNotes<ReadonlySet<bigint>> {
  protected readonly key = 'profileIds'
  protected readonly kind = soundListOf(bigint).through<ReadonlySet<bigint>>(
    (ids) => new Set(ids),
    (ids) => [...ids],
  )

  protected override build(): ReadonlySet<bigint> {
    return new Set()
  }

  /** Makes the subscription the current profile. Downloads it if its update is due, or always with `force`. */
  async import(
    { subscribeUrl: url, name }: PlatformSubscription,
    { force, signal }: { force: boolean; signal: AbortSignal },
  ): Promise<void> {
    const actions = this.notifier(profilesActionProvider)
    const known = this.read(profilesProvider).find((profile) => profile.url === url)
    const found = known ?? normalProfile({ label: name ?? '', url })
    const { id } = found
    // Noted before the download, so that signing out finds the profile even after an interruption.
    if (!this.state.has(id)) await this.note(new Set([...this.state, id]))
    signal.throwIfAborted()

    const listed = getProfile(this.read(profilesProvider), id)
    if (!listed) {
      const downloaded = await actions.downloadProfile(found)
      if (signal.aborted) await actions.clearEffect(id)
      signal.throwIfAborted()
      actions.putProfile(downloaded)
    } else {
      const autoUpdateDuration = usualUpdateDuration
      const profile = { ...listed, autoUpdateDuration }
      if (force || isDue(listed.lastUpdateDate, autoUpdateDuration)) {
        await actions.updateProfile(profile)
        signal.throwIfAborted()
      } else if (listed.autoUpdateDuration !== autoUpdateDuration) {
        actions.putProfile(profile)
      }
    }
    this.#makeCurrent(id)
    await this.#deleteFormerKind()
  }

  /** Copies the selected lines to the new profile when the plan's subscription URL has changed. */
  #makeCurrent(id: bigint): void {
    const former = this.read(currentProfileProvider)
    const next = getProfile(this.read(profilesProvider), id)
    if (former && next && former.id !== id && this.state.has(former.id)) {
      const { selectedMap, currentGroupName } = former
      this.notifier(profilesProvider).put({ ...next, selectedMap, currentGroupName })
    }
    this.notifier(currentProfileIdProvider).set(id)
  }

  /** Ends the connection and deletes the profiles. What can't be deleted is tried again at the next start. */
  async clear(): Promise<void> {
    const actions = this.notifier(profilesActionProvider)
    try {
      await this.read(connectionControlProvider).setRunning(false)
    } finally {
      for (const id of this.state) {
        await actions.deleteProfile(id)
        const rest = new Set(this.state)
        rest.delete(id)
        await this.note(rest)
      }
    }
  }

  /** Deletes profiles of an old version, each of which held all lines of a country. */
  async #deleteFormerKind(): Promise<void> {
    const former = this.read(profilesProvider).filter(
      ({ url }) => url === 'pebbo://platform-country-v1',
    )
    for (const { id } of former) await this.notifier(profilesActionProvider).deleteProfile(id)
  }
}

export const platformProfilesProvider = provide(PlatformProfiles)
