import { isDue } from '../common/date-time.ts'
import { compactError } from '../common/log/compact-error.ts'
import { commonPrint, logFailure } from '../common/log/log.ts'
import { takeFirstValid } from '../common/text.ts'
import { coreFailureLogLevel } from '../core/bridge/method-exception.ts'
import { taskRunnerProvider } from '../elements/messages/task-runner.ts'
import { connectionControlProvider } from '../state/connection.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { coreControllerProvider, coreHandlerProvider } from '../state/core.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { accountProfileIdProvider, lineKeysProvider } from './account-answers.ts'
import { currentProfileProvider } from './current-profile.ts'
import { update } from './downloads/profile-download.ts'
import { getProfile, type Profile, realLabel } from './profile.ts'
import { profileProvider, profilesProvider } from './profiles.ts'
import { clashProvidersActionProvider } from './rule-sets/clash-providers-action.ts'

/** Changes profiles together with their files, the core's files for them, and the connection. */
export class ProfilesAction extends Notifier<void> {
  protected override build(): void {}

  /** Stores the profile, and chooses it when there is no other. */
  putProfile(profile: Profile): void {
    this.notifier(profilesProvider).put(profile)
    this.notifier(currentProfileIdProvider).update((current) => current ?? profile.id)
  }

  /** Downloads the profile's file again, and returns the updated profile. */
  downloadProfile(profile: Profile): Promise<Profile> {
    const core = this.read(coreControllerProvider)
    return update(profile, (path, key) => core.validateProfile(path, key), this.read)
  }

  /** Stores the profile, downloads its content, and applies it again if it is the current one. */
  async updateProfile(profile: Profile): Promise<void> {
    const profiles = this.notifier(profilesProvider)
    profiles.put(profile)
    const { label, lastUpdateDate, subscriptionInfo } = await this.downloadProfile(profile)

    const listed = getProfile(profiles.state, profile.id)
    if (!listed) return await this.clearEffect(profile.id)
    if (listed.url !== profile.url) return await this.updateProfile(listed)
    const updated = profiles.labeled({
      ...listed,
      label: takeFirstValid(listed.label, label),
      lastUpdateDate,
      subscriptionInfo,
    })
    profiles.put(updated)
    if (updated.id === this.read(currentProfileIdProvider)) {
      this.read(connectionControlProvider).applyProfileDebounce()
    } else {
      const names = new Set([realLabel(updated)])
      await this.notifier(clashProvidersActionProvider).applyIfReferenced('proxy', names, true)
    }
  }

  /** Deletes a profile. If it is the current one, another is selected or, without any, the connection ends. */
  async deleteProfile(id: bigint): Promise<void> {
    await this.notifier(profilesProvider).del(id)
    // Selects another profile before the clean-up, which may take long or fail.
    if (this.read(currentProfileIdProvider) === id) this.#chooseAnother()
    await this.clearEffect(id)
  }

  #chooseAnother(): void {
    const [first] = this.read(profilesProvider)
    this.notifier(currentProfileIdProvider).set(first?.id ?? null)
    if (first) return
    const stop = () => this.read(connectionControlProvider).setRunning(false)
    void this.notifier(taskRunnerProvider).safeRun(stop)
  }

  /** Deletes a profile's file, and the core's files for it. */
  async clearEffect(id: bigint): Promise<void> {
    await this.read(deviceProvider).files.remove(this.read(appPathProvider).getProfilePath(`${id}`))
    try {
      await this.read(coreHandlerProvider).clearEffect(id)
    } catch (error) {
      logFailure(`clearEffect(${id}) failed`, error, coreFailureLogLevel(error))
    }
  }

  /** Updates the account's profile if that is due. No other profile is updated automatically. */
  async autoUpdateProfiles(): Promise<void> {
    const profile = this.read(profileProvider(this.read(accountProfileIdProvider)))
    if (!profile?.autoUpdate || profile.type !== 'url') return
    if (!isDue(profile.lastUpdateDate, profile.autoUpdateDuration)) return
    try {
      await this.updateProfile(profile)
    } catch (error) {
      commonPrint.log(compactError(error), 'warning')
    }
  }

  /** Stores the selected line of a group in the current profile. */
  updateCurrentSelectedMap(groupName: string, proxyName: string): void {
    const profile = this.read(currentProfileProvider)
    if (!profile || profile.selectedMap.get(groupName) === proxyName) return
    const selectedMap = new Map(profile.selectedMap).set(groupName, proxyName)
    this.notifier(profilesProvider).put({ ...profile, selectedMap })
    this.read(lineKeysProvider).record(profile.id, groupName, proxyName)
  }
}

export const profilesActionProvider = provide(ProfilesAction)
