/*
 * Writes records of the profile tables to a real test database and reads them back through their
 * queries. The sample records below are shared by the tests, which spread them to vary an id or a
 * field and never change them in place. Besides the round trip, the tests cover sorting, the
 * hidden key, damaged values and rows, and what is deleted along with a profile or a proxy. Damage
 * is done with plain SQL, since `put` writes only well-formed values.
 */
import { beforeEach, expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { watchWarnings } from '../../common/log/testing/watch-warnings.ts'
import { preparePasswords } from '../../common/machine/stored-password.ts'
import type { CustomProxy } from '../../core/custom/custom-proxy.ts'
import { Database } from '../../database/database.ts'
import { type Query, rawSql, sql } from '../../database/sql.ts'
import type { Table } from '../../database/table.ts'
import { ProfileOverrides } from '../../settings/profile-overrides.ts'
import {
  customProxiesTable,
  proxyDialersTable,
  queryCustomProxies,
  queryProxyDialers,
} from '../custom/custom-proxies-table.ts'
import type { IconSet } from '../icon-sets/icon-set.ts'
import { iconSetsTable, queryIconSets } from '../icon-sets/icon-sets-table.ts'
import { MitmModule } from '../mitm/mitm-module.ts'
import { mitmModulesTable, queryMitmModules } from '../mitm/mitm-modules-table.ts'
import { normalProfile, type Profile } from '../profile.ts'
import {
  compareProfiles,
  customIds,
  deleteProfile,
  profilesTable,
  queryProfiles,
} from '../profiles-table.ts'
import { ClashProvider } from '../rule-sets/clash-provider.ts'
import { clashProvidersTable, queryClashProviders } from '../rule-sets/clash-providers-table.ts'
import type { Script } from '../scripts/script.ts'
import { queryScript, queryScripts, scriptsTable } from '../scripts/scripts-table.ts'

let database: Database

beforeEach(async () => {
  const device = testDevice()
  await preparePasswords(device.system)
  database = new Database(device.database)
})

/**
 * Too large for a JavaScript number, which is exact only up to 2 ** 53: the final 1 would be lost
 * if an id were converted on its way. It still fits a signed 64-bit column, as does `id + 1n`
 * below.
 */
const id = 2n ** 62n + 1n
/**
 * A whole number of seconds, because a time that is stored in seconds would come back without its
 * milliseconds.
 */
const time = new Date(1_714_571_109_000)

/**
 * Most fields differ from a new profile, so that a column that is lost or mixed up shows in the
 * comparison. `expire` exceeds 32 bits for the same reason.
 */
const profile: Profile = {
  id,
  type: 'url',
  label: 'Home',
  currentGroupName: 'Auto',
  url: 'https://sub.example.com/token',
  ageSecretKey: 'AGE-SECRET-KEY-1',
  lastUpdateDate: time,
  autoUpdateDuration: 3_600_000,
  subscriptionInfo: { upload: 1, download: 2, total: 3, expire: 2 ** 40 },
  autoUpdate: false,
  selectedMap: new Map([
    ['10', 'Tokyo'],
    ['2', 'Osaka'],
  ]),
  unfoldSet: new Set(['Main', 'Auto']),
  extendType: 'script',
  scriptId: id + 1n,
  matchTarget: 'Auto',
  order: 5,
  overrides: { ...ProfileOverrides.defaults, dnsOverrideKeys: new Set(['ipv6']) },
}
const script: Script = {
  id,
  label: 'Mine',
  lastUpdateTime: time,
  url: 'https://a.example',
  order: 1,
}
const provider: ClashProvider = {
  id,
  label: 'ads',
  url: '',
  behavior: 'domain',
  format: 'mrs',
  order: 2,
}
const iconSet: IconSet = {
  id,
  name: 'Flags',
  url: 'https://icons.example.com',
  icons: [
    { name: 'Japan', url: 'https://icons.example.com/jp.png' },
    { name: 'France', url: 'https://icons.example.com/fr.png' },
  ],
  lastUpdateTime: time,
  order: 3,
}
const mitmModule: MitmModule = {
  id,
  name: 'Module',
  description: 'What it does',
  url: 'https://a.example',
  enabled: false,
  order: 4,
  arguments: new Map([['a', 'b']]),
  resources: new Map([['file', 'content']]),
  system: 's',
  scripts: 5,
  lastUpdateTime: time,
}
/**
 * The definition is a map with a nested object, and `order` is text here, unlike the numbers of
 * the other records.
 */
const customProxy: CustomProxy = {
  id,
  definition: new Map<string, any>([
    ['name', 'Mine'],
    ['port', 443],
    ['ws-opts', { path: '/' }],
  ]),
  order: 'a0',
  emptyOptions: new Set(['wsPath', 'password']),
}

// Each case has a table, the query that reads it, a full record, and the fields to change for the
// second write. The second case turns every field except the id into that of a new profile, which
// also checks that filled columns can be emptied again.
test.each<[Table<any>, Query<unknown>, object, object]>([
  [profilesTable, queryProfiles(), profile, {}],
  [profilesTable, queryProfiles(), profile, { ...normalProfile({}), id }],
  [scriptsTable, queryScripts(), script, { url: null, order: null }],
  [clashProvidersTable, queryClashProviders(), provider, { label: 'more ads', order: null }],
  [iconSetsTable, queryIconSets(), iconSet, { icons: [], lastUpdateTime: null }],
  [mitmModulesTable, queryMitmModules(), mitmModule, MitmModule.defaults],
  [customProxiesTable, queryCustomProxies(), customProxy, { emptyOptions: new Set() }],
])(
  '%# reads what it wrote, and a second time in its place',
  async (table, query, record, change) => {
    await table.put(database, [record])
    expect(await database.get(query)).toEqual([record])
    await table.put(database, [{ ...record, ...change }])
    // A single record in the result proves that the second `put` replaced the row with this id
    // instead of adding one.
    expect(await database.get(query)).toEqual([{ ...record, ...change }])
  },
)

test('lists by order, those without one last, and by id where it is the same', async () => {
  const profiles = [
    { ...profile, id: 5n, order: 2 },
    { ...profile, id: 3n, order: null },
    { ...profile, id: 9n, order: 1 },
    { ...profile, id: 4n, order: 2 },
    { ...profile, id: 1n, order: null },
  ]
  await profilesTable.put(database, profiles)
  const ids = (await database.get(queryProfiles())).map(({ id }) => id)
  // Order 1 gives 9; order 2 is shared by 4 and 5, so the lower id leads; 1 and 3 have no order
  // and close the list by id.
  expect(ids).toEqual([9n, 4n, 5n, 1n, 3n])
  // `compareProfiles` must agree with the SQL order, or a list sorted in memory would jump once it
  // is read again. `sort` works in place, which is harmless after the rows are stored.
  expect(profiles.sort(compareProfiles).map(({ id }) => id)).toEqual(ids)
})

test('hides the key of a profile, and reads one that stands there in the clear', async () => {
  await profilesTable.put(database, [profile, { ...profile, id: 1n, ageSecretKey: '' }])
  const stored = await database.rows(sql`SELECT age_secret_key FROM profiles ORDER BY id`)
  // Sorted by id, the profile with the empty key comes first: an empty key is stored as NULL, not
  // as hidden text. The other has the `v1.` prefix that marks a hidden one.
  expect(stored).toEqual([
    { age_secret_key: null },
    { age_secret_key: expect.stringMatching(/^v1\./) },
  ])
  // Without that prefix the text is taken as the key itself. Both rows get the same value, so it
  // doesn't matter which one is read first.
  await database.run(sql`UPDATE profiles SET age_secret_key = 'in the clear'`)
  expect((await database.get(queryProfiles()))[0]?.ageSecretKey).toBe('in the clear')
})

test('a damaged value costs a profile only that value', async () => {
  const warnings = watchWarnings()
  await profilesTable.put(database, [profile])
  // Four kinds of damage: a list where a map belongs, a repeated name, JSON that breaks off, and a
  // number where an object belongs.
  await database.run(sql`
    UPDATE profiles SET selected_map = '[]', unfold_set = '["a","b","a"]', subscription_info = '{', overrides = '5'`)
  expect(await database.get(queryProfiles())).toEqual([
    {
      ...profile,
      selectedMap: new Map(),
      unfoldSet: new Set(['a', 'b']),
      subscriptionInfo: null,
      overrides: ProfileOverrides.defaults,
    },
  ])
  // Three warnings for four changed columns: the repeated `a` merely collapses in the set. The
  // array is compared in order, so these must be reported in this sequence and not in that of the
  // UPDATE.
  expect(warnings).toEqual([
    expect.stringContaining('Discarded damaged subscription info and restored defaults: '),
    expect.stringContaining('Discarded damaged string map and restored defaults: '),
    expect.stringContaining('Discarded damaged profile overrides and restored defaults: '),
  ])
})

// These columns have no default to fall back on, so the whole row is skipped, while the rows after
// it must still be read. The last element of each case is the middle of an UPDATE statement, from
// the table name on.
test.each<[Table<any>, Query<unknown>, { id: bigint }, string]>([
  [profilesTable, queryProfiles(), profile, `profiles SET type = 'other'`],
  [clashProvidersTable, queryClashProviders(), provider, `clash_providers SET format = 'other'`],
  [iconSetsTable, queryIconSets(), iconSet, `icon_sets SET icons = '{}'`],
  [customProxiesTable, queryCustomProxies(), customProxy, `custom_proxies SET definition = '[1]'`],
])('%# leaves out a row that can’t be read, and says so', async (table, query, record, damage) => {
  const warnings = watchWarnings()
  const others = [
    { ...record, id: 2n },
    { ...record, id: 3n },
  ]
  await table.put(database, [{ ...record, id: 1n }, ...others])
  await database.run(rawSql(`UPDATE ${damage} WHERE id = 1`))
  expect(await database.get(query)).toEqual(others)
  // The statement starts with the table name, which the warning has to mention: `profiles SET type
  // = 'other'` gives `profiles`.
  const [name] = damage.split(' ')
  expect(warnings).toEqual([expect.stringContaining(`Skipped unreadable ${name} row: `)])
})

test('a profile takes its dialers with it, and a custom proxy those of all profiles', async () => {
  await profilesTable.put(database, [
    { ...profile, id: 1n },
    { ...profile, id: 2n, type: 'custom' },
  ])
  await customProxiesTable.put(database, [
    { ...customProxy, id: 8n },
    { ...customProxy, id: 9n },
  ])
  const dialer = { profileId: 1n, proxyId: 8n, target: 'Auto' }
  const ofOther = { ...dialer, profileId: 2n }
  await proxyDialersTable.put(database, [dialer, ofOther, { ...ofOther, proxyId: 9n }])
  // A dialer is identified by its profile and proxy together, so this replaces the target of
  // profile 2 with proxy 8 and leaves profile 1 alone.
  await proxyDialersTable.put(database, [{ ...ofOther, target: 'Tokyo' }])
  expect(await database.get(customIds())).toEqual([2n])
  // The result is the number of deleted profiles, so a repeated call gives 0 and doesn't fail.
  expect(await deleteProfile(database, 1n)).toBe(1)
  expect(await deleteProfile(database, 1n)).toBe(0)
  expect(await database.get(queryProxyDialers(1n))).toEqual([])
  await database.run(sql`DELETE FROM custom_proxies WHERE id = 9`)
  // Of the three dialers, (1, 8) went with its profile and (2, 9) with its proxy. What stays is
  // (2, 8) with its new target.
  expect(await database.get(queryProxyDialers(2n))).toEqual([{ ...ofOther, target: 'Tokyo' }])
})

test('finds one script, and leaves proxy providers alone', async () => {
  await scriptsTable.put(database, [script, { ...script, id: 1n }])
  expect(await database.get(queryScript(id))).toEqual([script])
  expect(await database.get(queryScript(5n))).toEqual([])
  // Both kinds share one table, but the query returns only the `rule` row. The columns that are
  // left out here must read as the defaults.
  await database.run(
    sql`INSERT INTO clash_providers (id, kind, label, url) VALUES (1, 'proxy', '', ''), (2, 'rule', 'ads', '')`,
  )
  expect(await database.get(queryClashProviders())).toEqual([
    { ...ClashProvider.defaults, id: 2n, label: 'ads', url: '' },
  ])
})
