/*
 * Restores migration data into a real test database and reads it back through the same queries as
 * the app. The tests cover the order of rules, the removal of rows whose owner is missing, and a
 * repeated restore. Each test starts with a new database, and spreads `nothing` to name just the
 * lists it needs.
 */
import { beforeEach, expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { preparePasswords } from '../../common/machine/stored-password.ts'
import { parseRule, type Rule } from '../../core/rules/rule.ts'
import { Database } from '../../database/database.ts'
import { normalProfile } from '../profile.ts'
import { queryProfiles } from '../profiles-table.ts'
import { queryAddedRules, queryGlobalRules, queryProfileRules } from '../rules/rules-table.ts'
import type { MigrationData } from './migration-data.ts'
import { restoreMigrationData } from './restore-migration-data.ts'

let database: Database
beforeEach(async () => {
  const device = testDevice()
  await preparePasswords(device.system)
  database = new Database(device.database)
})

const nothing: Omit<MigrationData, 'configMap'> = {
  profiles: [],
  scripts: [],
  rules: [],
  disabledRules: [],
  proxyGroups: [],
  clashProviders: [],
}

test('stores all in its order, without what belongs to nobody', async () => {
  const home = normalProfile({ label: 'Home' })
  const [everywhere, disabled, own, orphan] = ['a', 'b', 'c', 'd'].map((name) =>
    parseRule(`DOMAIN,${name}.example,DIRECT`),
  ) as [Rule, Rule, Rule, Rule]
  // No profile with this id is stored, so whatever refers to it has to go.
  const missing = 5n
  await restoreMigrationData(database, {
    ...nothing,
    profiles: [home],
    rules: [
      { ...orphan, profileId: missing },
      disabled,
      everywhere,
      { ...own, profileId: home.id },
    ],
    disabledRules: [
      { profileId: home.id, ruleId: disabled.id },
      { profileId: home.id, ruleId: orphan.id },
      { profileId: missing, ruleId: everywhere.id },
    ],
  })
  // Compares ids alone, as the order and the presence of rules matter here, not their other
  // fields.
  const idsOf = async (query: ReturnType<typeof queryGlobalRules>) =>
    (await database.get(query)).map(({ id }) => id)
  expect(await idsOf(queryGlobalRules())).toEqual([disabled.id, everywhere.id])
  expect(await idsOf(queryProfileRules(missing))).toEqual([])
  // The profile's own rule comes first, then the global ones except `disabled`. The entry for
  // `orphan` has lost its rule, and the one of the missing profile must not switch off
  // `everywhere` here.
  expect(await idsOf(queryAddedRules(home.id))).toEqual([own.id, everywhere.id])

  // Storing a profile again keeps its rules.
  await restoreMigrationData(database, { ...nothing, profiles: [{ ...home, label: 'Office' }] })
  expect(await database.get(queryProfiles())).toEqual([{ ...home, label: 'Office' }])
  expect(await idsOf(queryAddedRules(home.id))).toEqual([own.id, everywhere.id])
})

// With no profiles, `NULL NOT IN (SELECT id FROM profiles)` is true in SQL, so the cleanup would
// delete this global rule if it didn't check for NULL first.
test('keeps the rules of all profiles where there is no profile', async () => {
  const rule = parseRule('DOMAIN,a.example,DIRECT')
  await restoreMigrationData(database, { ...nothing, rules: [rule] })
  expect(await database.get(queryGlobalRules())).toMatchObject([{ id: rule.id }])
})
