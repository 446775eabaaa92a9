/*
 * Checks how proxy groups are split between columns and the JSON text in `definition`, and how
 * they are put together again. Each test starts on a new database with one profile, writes groups
 * through the table, then changes `definition` with plain SQL to imitate text that the app would
 * not write itself. Reading back through `queryProxyGroups` shows what survives, and reading the
 * raw text shows what was really stored.
 */
import { beforeEach, expect, test } from 'vitest'
import { testDevice } from '../../../host/testing/test-device.ts'
import { watchWarnings } from '../../common/log/testing/watch-warnings.ts'
import { ProxyGroup } from '../../core/custom/proxy-group.ts'
import { Database } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import {
  proxyGroupsTable,
  putAllProxyGroups,
  queryProxyGroups,
  renameUse,
} from './proxy-groups-table.ts'

let database: Database

// The groups in these tests all carry profile id 1, so that row is put in first.
beforeEach(async () => {
  database = new Database(testDevice().database)
  await database.run(sql`
    INSERT INTO profiles (id, type, label, url, extend_type, auto_update_duration_millis, auto_update, selected_map,
      unfold_set) VALUES (1, 'custom', '', '', 'standard', 0, 0, '{}', '[]')`)
})

const group: ProxyGroup = {
  ...ProxyGroup.defaults,
  profileId: 1n,
  id: 10n,
  name: 'Auto',
  type: 'URLTest',
  proxies: ['Tokyo'],
  use: ['Line', 'More'],
  usePosition: new Map([
    ['Line', 0],
    ['More', 1],
  ]),
  interval: 300,
  lazy: true,
  order: 'a0',
}

/**
 * Sorted by id and not by the list order, so group 10 comes before group 11 even where the list
 * shows them the other way round.
 */
const definitions = () => database.rows(sql`SELECT definition FROM proxy_groups ORDER BY id`)

test('keeps the options of a group together, and its columns win over them', async () => {
  const plain = {
    ...ProxyGroup.defaults,
    profileId: 1n,
    id: 11n,
    name: 'B',
    type: 'Selector' as const,
  }
  // `group` brings the order a0 itself, but its second place in the list gives it a1.
  await putAllProxyGroups(database, [plain, group])
  expect(await database.get(queryProxyGroups(1n))).toEqual([
    { ...plain, order: 'a0' },
    { ...group, order: 'a1' },
  ])
  // Options that are null are not written, so a group with nothing but defaults stores an empty
  // object.
  expect(await definitions()).toEqual([
    { definition: '{"use-position":{"Line":0,"More":1},"interval":300,"lazy":true}' },
    { definition: '{}' },
  ])
  // `name` and `use` have columns of their own, so the values here must lose to them. `hidden` has
  // no column and must come through.
  await database.run(
    sql`UPDATE proxy_groups SET definition = '{"name":5,"use":[5],"hidden":true}' WHERE id = 11`,
  )
  expect((await database.get(queryProxyGroups(1n)))[0]).toEqual({
    ...plain,
    order: 'a0',
    hidden: true,
  })
})

test('loses only damaged options; an unknown type fails the list', async () => {
  const warnings = watchWarnings()
  await proxyGroupsTable.put(database, [group, { ...group, id: 11n, order: 'a1' }])
  // Only `interval` has the wrong type, so it alone is discarded and `lazy` stays true.
  // `usePosition` becomes null merely because the new text no longer has it.
  await database.run(
    sql`UPDATE proxy_groups SET definition = '{"interval":"often","lazy":true}' WHERE id = 10`,
  )
  // This is not JSON at all, so every option of group 11 falls back to null, while the values in
  // its columns remain.
  await database.run(sql`UPDATE proxy_groups SET definition = 'lazy' WHERE id = 11`)
  const damaged = { ...group, usePosition: null, interval: null }
  expect(await database.get(queryProxyGroups(1n))).toEqual([
    damaged,
    { ...damaged, id: 11n, order: 'a1', lazy: null },
  ])
  expect(warnings).toEqual([
    expect.stringContaining('Discarded damaged proxy group options values interval: '),
    expect.stringContaining('Discarded damaged proxy group options and restored defaults: '),
  ])
  // The type has its own column and is not salvaged: one bad row makes the whole query fail.
  await database.run(sql`UPDATE proxy_groups SET type = 'other' WHERE id = 10`)
  await expect(database.get(queryProxyGroups(1n))).rejects.toThrow('type')
})

test('renames a proxy provider that groups draw on, and touches nothing else', async () => {
  const others = [
    { ...group, id: 11n, order: 'a1', usePosition: null },
    { ...group, id: 12n, order: 'a2', use: ['More'] },
    { ...group, id: 13n, order: 'a3', use: null },
  ]
  await proxyGroupsTable.put(database, [group, ...others])
  // The unknown key shows that renaming edits the stored JSON directly. A detour through
  // `ProxyGroup` could drop it.
  await database.run(sql`
    UPDATE proxy_groups SET definition = '{"use-position":{"Line":0,"More":1},"of a later version":1}' WHERE id = 10`)
  // An empty list of profiles must be accepted too.
  await renameUse(database, [], 'Fast', 'Line')
  await renameUse(database, [1n], 'Fast', 'Line')
  const groups = await database.get(queryProxyGroups(1n))
  expect(groups.map(({ use }) => use)).toEqual([['Fast', 'More'], ['Fast', 'More'], ['More'], null])
  // Group 11 has no positions, so its text stays as it was. Groups 12 and 13 do not draw on Line,
  // so even their positions for Line are left alone.
  expect((await definitions()).map(({ definition }) => definition)).toEqual([
    '{"use-position":{"Fast":0,"More":1},"of a later version":1}',
    '{"interval":300,"lazy":true}',
    '{"use-position":{"Line":0,"More":1},"interval":300,"lazy":true}',
    '{"use-position":{"Line":0,"More":1},"interval":300,"lazy":true}',
  ])
})
