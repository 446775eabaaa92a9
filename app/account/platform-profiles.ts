import { isDue } from '../common/date-time.ts'
import { stringifyJson } from '../common/json.ts'
import { bigint, setOf } from '../common/kind.ts'
import { platformConfigProvider } from '../platform/load-platform-config.ts'
import type { PlatformSubscription } from '../platform/subscription.ts'
import { getProfile, normalProfile } from '../profiles/profile.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { profilesActionProvider } from '../profiles/profiles-action.ts'
import { connectionControlProvider } from '../state/connection.ts'
import { deviceProvider } from '../state/device.ts'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { accountKeys, readKept } from './account-keys.ts'

/** The ids of the profiles that were made from the account's subscriptions. They go when the person signs out. */
export class PlatformProfiles extends Notifier<ReadonlySet<bigint>> {
  protected override build(): ReadonlySet<bigint> {
    return new Set()
  }

  /** Takes up what an earlier start has kept. */
  async load(): Promise<void> {
    this.state = (await readKept(this.#keys, this.#key, Ids)) ?? this.state
  }

  /** Makes the subscription the current profile. It is downloaded when it has grown old, or with `force` at once. */
  async import(
    { subscribeUrl: url, name }: PlatformSubscription,
    { force, signal }: { force: boolean; signal: AbortSignal },
  ): Promise<void> {
    const actions = this.notifier(profilesActionProvider)
    const fresh = normalProfile({ label: name ?? '', url })
    const { id } = this.read(profilesProvider).find((profile) => profile.url === url) ?? fresh
    // Whatever happens from here on, the profile is known to belong to the account.
    await this.#keep(new Set([...this.state, id]))
    signal.throwIfAborted()

    const listed = getProfile(this.read(profilesProvider), id)
    if (!listed) {
      const downloaded = await actions.downloadProfile({ ...fresh, id })
      if (signal.aborted) await actions.clearEffect(id)
      signal.throwIfAborted()
      actions.putProfile(downloaded)
    } else {
      const { autoUpdateDuration } = fresh
      const profile = { ...listed, autoUpdateDuration }
      if (force || isDue(listed.lastUpdateDate, autoUpdateDuration)) {
        await actions.updateProfile(profile)
        signal.throwIfAborted()
      } else if (listed.autoUpdateDuration !== autoUpdateDuration) {
        actions.putProfile(profile)
      }
    }
    this.notifier(currentProfileIdProvider).set(id)
    await this.#deleteFormerKind()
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
        await this.#keep(rest)
      }
    }
  }

  /** Profiles that stood for all lines of a country, before there were subscriptions. */
  async #deleteFormerKind(): Promise<void> {
    const former = this.read(profilesProvider).filter(
      ({ url }) => url === 'pebbo://platform-country-v1',
    )
    for (const { id } of former) await this.notifier(profilesActionProvider).deleteProfile(id)
  }

  async #keep(ids: ReadonlySet<bigint>): Promise<void> {
    if (ids.size === this.state.size) return
    this.state = ids
    if (ids.size > 0) await this.#keys.write(this.#key, stringifyJson(Ids.toJson(ids)))
    else await this.#keys.remove(this.#key)
  }

  get #keys() {
    return this.read(deviceProvider).keys
  }

  get #key() {
    return accountKeys(this.read(platformConfigProvider).platformId).profileIds
  }
}

const Ids = setOf(bigint)

export const platformProfilesProvider = provide(PlatformProfiles)
