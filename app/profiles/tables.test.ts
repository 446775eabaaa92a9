/*
 * Checks that records come back from the database as they went in. The fixtures hold values that
 * careless storage would change, such as huge integers, maps, sets and nested lists. A single
 * parameterised test puts a record, reads it through its table's query, puts a changed record
 * under the same id and reads again. Device and database are made anew before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { testDevice } from '../../host/testing/test-device.ts'
import { preparePasswords } from '../common/stored-password.ts'
import type { CustomProxy } from '../core/custom-proxy.ts'
import { Database } from '../database/database.ts'
import { type Query, rawSql, sql } from '../database/sql.ts'
import type { Table } from '../database/table.ts'
import { ProfileOverrides } from '../settings/profile-overrides.ts'
import { ClashProvider } from './clash-provider.ts'
import { clashProvidersTable, queryClashProviders } from './clash-providers-table.ts'
import {
  customProxiesTable,
  proxyDialersTable,
  queryCustomProxies,
  queryProxyDialers,
} from './custom-proxies-table.ts'
import type { IconSet } from './icon-set.ts'
import { iconSetsTable, queryIconSets } from './icon-sets-table.ts'
import { MitmModule } from './mitm-module.ts'
import { mitmModulesTable, queryMitmModules } from './mitm-modules-table.ts'
import { normalProfile, type Profile } from './profile.ts'
import { compareProfiles, customIds, deleteProfile, profilesTable, queryProfiles } from './profiles-table.ts'
import type { Script } from './script.ts'
import { queryScript, queryScripts, scriptsTable } from './scripts-table.ts'

let database: Database

// The passwords are prepared on the same device whose database is used, and awaited before a test
// reaches a table.
beforeEach(async () => {
  const device = testDevice()
  await preparePasswords(device.system)
  database = new Database(device.database)
})

/**
 * Above 2 ** 53, where a number can't hold every integer: Number(id) gives 2 ** 62 and loses the
 * 1. It still fits a signed 64-bit column.
 */
const id = 2n ** 62n + 1n
/**
 * Whole seconds, so these tests don't show whether fractions of a second are kept.
 */
const time = new Date(1_714_571_109_000)

/**
 * Each optional part is filled in. The expiry of 2 ** 40 doesn't fit 32 bits, and scriptId differs
 * from id by one, so that mixing them up would show.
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
  selectedMap: new Map([['10', 'Tokyo'], ['2', 'Osaka']]),
  unfoldSet: new Set(['Main', 'Auto']),
  extendType: 'script',
  scriptId: id + 1n,
  matchTarget: 'Auto',
  order: 5,
  overrides: { ...ProfileOverrides.defaults, dnsOverrideKeys: new Set(['ipv6']) },
}
const script: Script = { id, label: 'Mine', lastUpdateTime: time, url: 'https://a.example', order: 1 }
const provider: ClashProvider = { id, label: 'ads', url: '', behavior: 'domain', format: 'mrs', order: 2 }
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
 * The definition mixes a text, a number and a nested object, which must each return as the same
 * type. The order is a text here, not a number.
 */
const customProxy: CustomProxy = {
  id,
  definition: new Map<string, any>([['name', 'Mine'], ['port', 443], ['ws-opts', { path: '/' }]]),
  order: 'a0',
  emptyOptions: new Set(['wsPath', 'password']),
}

// Each row gives a table, its query, a full record and the fields changed for the second write.
// Changes to null or to an empty list or set show that a stored value can also be cleared. In the
// second profile row the id comes last, so it wins over one from normalProfile.
test.each<[Table<any>, Query<unknown>, object, object]>([
  [profilesTable, queryProfiles(), profile, {}],
  [profilesTable, queryProfiles(), profile, { ...normalProfile({}), id }],
  [scriptsTable, queryScripts(), script, { url: null, order: null }],
  [clashProvidersTable, queryClashProviders(), provider, { label: 'more ads', order: null }],
  [iconSetsTable, queryIconSets(), iconSet, { icons: [], lastUpdateTime: null }],
  [mitmModulesTable, queryMitmModules(), mitmModule, MitmModule.defaults],
  [customProxiesTable, queryCustomProxies(), customProxy, { emptyOptions: new Set() }],
])('%# reads what it wrote, and a second time in its place', async (table, query, record, change) => {
  await table.put(database, [record])
  expect(await database.get(query)).toEqual([record])
  // The id is the same, so the one expected record proves that the row was replaced, not added to.
  await table.put(database, [{ ...record, ...change }])
  expect(await database.get(query)).toEqual([{ ...record, ...change }])
})
