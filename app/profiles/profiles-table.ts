/*
 * Defines how a profile is stored in a row, and holds the queries that list, filter and delete
 * profiles. The table starts from the profile's own fields and replaces those whose stored form
 * differs, so its callers deal with complete `Profile` values. The order exists twice, in SQL for
 * reading and in `compareProfiles` for a list in memory, and the two have to agree, or a profile
 * would change its place when the list is read again.
 */
import { ascending } from '../common/collections.ts'
import { seconds } from '../common/date-time.ts'
import { storedPassword } from '../common/machine/stored-password.ts'
import { number } from '../common/records/kind.ts'
import { record, snakeCase } from '../common/records/record.ts'
import { sameContent } from '../common/records/same-content.ts'
import { flag, restoredJsonText, stringMap, stringSet } from '../database/columns.ts'
import type { Connection } from '../database/connection.ts'
import { type Query, sql } from '../database/sql.ts'
import { Table } from '../database/table.ts'
import { ProfileOverrides } from '../settings/profile-overrides.ts'
import { SubscriptionInfo } from './downloads/subscription-info.ts'
import { Profile } from './profile.ts'

/**
 * In each `through` pair, the first function converts on reading and the second on writing.
 * Overrides that equal the defaults are written as null, and null reads as the defaults at that
 * time. A duration of 1500.7 is written as 1500.
 */
export const profilesTable = new Table<Profile>(
  'profiles',
  record(
    {
      ...Profile.fields,
      ageSecretKey: storedPassword.orNull.through(
        (key) => key ?? '',
        (key) => key || null,
      ),
      lastUpdateDate: seconds.orNull,
      autoUpdateDuration: number.through((milliseconds) => milliseconds, Math.trunc),
      subscriptionInfo: restoredJsonText('subscription info', SubscriptionInfo.orNull, null).orNull,
      autoUpdate: flag,
      selectedMap: stringMap,
      unfoldSet: stringSet,
      overrides: restoredJsonText(
        'profile overrides',
        ProfileOverrides,
        ProfileOverrides.defaults,
      ).orNull.through(
        (overrides) => overrides ?? ProfileOverrides.defaults,
        (overrides) => (sameContent(overrides, ProfileOverrides.defaults) ? null : overrides),
      ),
    },
    { keys: snakeCase, names: { autoUpdateDuration: 'auto_update_duration_millis' } },
  ),
)

/** All profiles in the person's order. */
export const queryProfiles = (): Query<Profile> =>
  profilesTable.readable(sql`ORDER BY "order" NULLS LAST, id`)

/** Sorts as `queryProfiles` does. */
export function compareProfiles(a: Profile, b: Profile): number {
  // Infinity stands for a missing order, to match `NULLS LAST`. Two missing orders give Infinity -
  // Infinity, which is NaN.
  const byOrder = (a.order ?? Infinity) - (b.order ?? Infinity)
  // Both 0 and NaN are falsy, so equal and missing orders are decided by the id.
  return byOrder || ascending(a.id, b.id)
}

/** The ids of the profiles that were put together in the app. */
export const customIds = (): Query<bigint> => ({
  ...sql`SELECT id FROM profiles WHERE type = 'custom'`,
  // The cast converts nothing, so the rows must already hold the ids as bigint.
  read: (rows) => rows.map(({ id }) => id as bigint),
})

/** Deletes a profile with its rules, groups and dialers. Returns how many profiles were deleted. */
export const deleteProfile = (connection: Connection, id: bigint): Promise<number> =>
  connection.run(sql`DELETE FROM profiles WHERE id = ${id}`)
