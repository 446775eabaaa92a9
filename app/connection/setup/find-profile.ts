import { commonPrint } from '../../common/log/log.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { type Profile, path } from '../../profiles/profile.ts'
import { profileProvider, profilesProvider } from '../../profiles/profiles.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import type { Access } from '../../state/container/scope.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'

type StateAccess = Pick<Access, 'read' | 'notifier'>

/** Returns the current profile, and restores its file if that is missing. Undefined if no profile is selected. */
export async function findProfile(access: StateAccess): Promise<Profile | undefined> {
  const profile = access.read(currentProfileProvider) ?? recoverMissingProfile(access)
  if (profile) {
    const runner = access.notifier(taskRunnerProvider)
    await runner.safeRun(() => recoverMissingFile(profile, access))
  }
  return profile
}

/** Selects the first profile if the selected one no longer exists. */
function recoverMissingProfile({ read, notifier }: StateAccess): Profile | undefined {
  const missing = read(currentProfileIdProvider)
  const [first] = read(profilesProvider)
  if (missing === null || !first) return undefined
  commonPrint.log(`profile ${missing} is missing, falling back to ${first.id}`, 'warning')
  notifier(currentProfileIdProvider).set(first.id)
  return first
}

/** Downloads the profile again if its file is missing and it has a URL. */
async function recoverMissingFile(
  profile: Profile,
  { read, notifier }: StateAccess,
): Promise<void> {
  if (profile.type !== 'url') return
  const file = await read(deviceProvider).files.stat(path(profile, read(appPathProvider)))
  // The profile may have been changed or deleted meanwhile.
  const listed = read(profileProvider(profile.id))
  if (!file && listed) await notifier(profilesActionProvider).updateProfile(listed)
}
