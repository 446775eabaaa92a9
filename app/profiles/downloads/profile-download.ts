import { getFileNameForDisposition, headerValue } from '../../common/addresses/http-headers.ts'
import { MessageException } from '../../common/exceptions.ts'
import { takeFirstValid } from '../../common/text.ts'
import type { Access } from '../../state/container/scope.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { defaultLabel, type Profile, path } from '../profile.ts'
import { getFileResponseForUrl } from './request.ts'
import { formHString } from './subscription-info.ts'

/**
 * Checks a profile's new file, and returns its error, if any. May rewrite the file: decrypt it, or convert a list of
 * share links to a configuration.
 */
export type Validate = (path: string, ageSecretKey: string) => Promise<string | undefined>

/** Downloads a profile's content again, and returns the updated profile. If that fails, the old content stays. */
export async function update(
  profile: Profile,
  validate: Validate,
  read: Access['read'],
): Promise<Profile> {
  const { files } = read(deviceProvider)
  const temporary = read(appPathProvider).tempFilePath()
  try {
    const answer = await getFileResponseForUrl(profile.url, temporary, read)
    const fileName = getFileNameForDisposition(headerValue(answer, 'content-disposition'))
    const subscriptionInfo = formHString(headerValue(answer, 'subscription-userinfo'))
    const label = takeFirstValid(profile.label, fileName, defaultLabel(profile))
    await files.decompressUnlabeled(temporary)
    return await saveFile({ ...profile, label, subscriptionInfo }, temporary, validate, read)
  } finally {
    await files.remove(temporary)
  }
}

/** Replaces the profile's file by another one, if that is valid. */
export async function saveFile(
  profile: Profile,
  source: string,
  validate: Validate,
  read: Access['read'],
): Promise<Profile> {
  const fault = await validate(source, profile.ageSecretKey)
  if (fault !== undefined) throw new MessageException(fault)
  await read(deviceProvider).files.copyAtomically(source, path(profile, read(appPathProvider)))
  return { ...profile, lastUpdateDate: new Date() }
}
