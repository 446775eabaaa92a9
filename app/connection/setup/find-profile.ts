import { commonPrint } from '../../common/log/log.ts'
import { taskRunnerProvider } from '../../elements/messages/task-runner.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { type Profile, path } from '../../profiles/profile.ts'
import { profileProvider, profilesProvider } from '../../profiles/profiles.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import type { Access } from '../../state/container/scope.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'

type Reach = Pick<Access, 'read' | 'notifier'>

/** The profile to apply, after what has gone missing of it was found again. Nothing when the person has chosen none. */
export async function findProfile(reach: Reach): Promise<Profile | undefined> {
  const profile = reach.read(currentProfileProvider) ?? recoverMissingProfile(reach)
  if (profile) {
    const runner = reach.notifier(taskRunnerProvider)
    await runner.safeRun(() => recoverMissingFile(profile, reach))
  }
  return profile
}

/** The first profile takes the place of a chosen one that is gone. */
function recoverMissingProfile({ read, notifier }: Reach): Profile | undefined {
  const missing = read(currentProfileIdProvider)
  const [first] = read(profilesProvider)
  if (missing === null || !first) return undefined
  commonPrint.log(`profile ${missing} is missing, falling back to ${first.id}`, 'warning')
  notifier(currentProfileIdProvider).set(first.id)
  return first
}

/** A subscription can be downloaded again. */
async function recoverMissingFile(profile: Profile, { read, notifier }: Reach): Promise<void> {
  if (profile.type !== 'url') return
  const file = await read(deviceProvider).files.stat(path(profile, read(appPathProvider)))
  // The person may have changed or deleted it meanwhile.
  const listed = read(profileProvider(profile.id))
  if (!file && listed) await notifier(profilesActionProvider).updateProfile(listed)
}
