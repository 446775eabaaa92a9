import { webUri } from '../common/addresses/web-uri.ts'
import { dateTime, day } from '../common/date-time.ts'
import { snowflake } from '../common/ids/snowflake.ts'
import { uniqueLabelFor } from '../common/ids/unique-label.ts'
import type { AppPath } from '../common/machine/app-path.ts'
import {
  bigint,
  boolean,
  integer,
  mapOf,
  number,
  oneOf,
  setOf,
  string,
  type ValueOf,
} from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'
import { takeFirstValid } from '../common/text.ts'
import { ProfileOverrides } from '../settings/profile-overrides.ts'
import { SubscriptionInfo } from './downloads/subscription-info.ts'

/** Where a profile comes from; "custom" is put together in the app. */
export const ProfileType = oneOf(['file', 'url', 'custom'])
export type ProfileType = ValueOf<typeof ProfileType>

/** How a profile is extended: by the global rules, or by a script. */
export const ExtendType = oneOf(['standard', 'script'])
export type ExtendType = ValueOf<typeof ExtendType>

/** One configuration of the core that the person can choose. Its content is a file, named after the id. */
export const Profile = record({
  id: bigint,
  type: ProfileType.or('file'),
  label: string.or(''),
  /** The group that the person looked at last. */
  currentGroupName: string.orNull,
  /** Empty unless the type is "url". */
  url: string.or(''),
  /** The key of an encrypted subscription; empty without one. Never log it. */
  ageSecretKey: string.or(''),
  lastUpdateDate: dateTime.orNull,
  /** The interval in milliseconds; in JSON, in microseconds. */
  autoUpdateDuration: number.through(
    (microseconds) => Math.trunc(microseconds) / 1000,
    (milliseconds) => Math.round(milliseconds * 1000),
  ),
  subscriptionInfo: SubscriptionInfo.orNull,
  autoUpdate: boolean.or(true),
  /** The selected proxy of each group. */
  selectedMap: mapOf(string).or(new Map()),
  /** Groups that are shown unfolded. */
  unfoldSet: setOf(string).or(new Set()),
  extendType: ExtendType.or('standard'),
  scriptId: bigint.orNull,
  /** The target of traffic that no rule matches; blank for the profile's own. */
  matchTarget: string.orNull,
  order: integer.orNull,
  overrides: ProfileOverrides.or(ProfileOverrides.defaults),
})
export interface Profile extends ValueOf<typeof Profile> {}

/** A new profile. */
export function normalProfile({ label = '', url = '' }: { label?: string; url?: string }): Profile {
  return {
    ...Profile.defaults,
    id: snowflake.id,
    type: url ? 'url' : 'file',
    label,
    url,
    autoUpdateDuration: usualUpdateDuration,
  }
}

export const usualUpdateDuration = day

export const updatingKey = ({ id }: Profile): string => `profile_${id}`

export const path = ({ id }: Profile, appPath: AppPath): string => appPath.getProfilePath(`${id}`)

/** The label, or a default one where it is empty. */
export const realLabel = (profile: Profile): string =>
  takeFirstValid(profile.label, defaultLabel(profile))

/** The host name in the profile's URL, or else the profile's id. */
export const defaultLabel = ({ id, url }: Profile): string => webUri(url)?.hostname ?? `${id}`

/** Makes the profile's label unique. */
export function optimizeLabel(profiles: readonly Profile[], profile: Profile): Profile {
  const isTaken = (label: string) =>
    profiles.some((other) => other.id !== profile.id && other.label === label)
  return { ...profile, label: uniqueLabelFor(profile.label, defaultLabel(profile), isTaken) }
}

export const getProfile = (profiles: readonly Profile[], id: bigint): Profile | undefined =>
  profiles.find((profile) => profile.id === id)
