/*
 * Compares what the list of profiles shows right after a change with what the database holds once
 * the writes are done. `open` fills the table, then reads the notifier and waits for its list, so
 * a test starts from a loaded state. `put` and `reorder` return before their rows are written,
 * which is why the tests poll for them, while `del` gives a promise to await.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ProxyGroup } from '../core/custom/proxy-group.ts'
import { ProfileOverrides } from '../settings/profile-overrides.ts'
import { databaseProvider } from '../state/machine/database.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { proxyGroupsTable, queryProxyGroups } from './custom/proxy-groups-table.ts'
import { normalProfile, type Profile } from './profile.ts'
import { profilesProvider } from './profiles.ts'
import { profilesTable, queryProfiles } from './profiles-table.ts'

// A spy on `put` sits on the shared `profilesTable` object and would outlast its test without
// this.
afterEach(() => vi.restoreAllMocks())

const profile = (id: bigint, fields: Partial<Profile>): Profile => ({
  ...normalProfile({}),
  id,
  ...fields,
})

/** Opens the list of profiles with these in its table. */
async function open(...stored: Profile[]) {
  const state = await testContainer()
  const database = state.read(databaseProvider)
  await profilesTable.put(database, stored)
  const profiles = state.notifier(profilesProvider)
  // The list starts empty and is filled from the database later. Without this wait, a change could
  // be worked out from an empty list.
  await expect.poll(() => profiles.state).toHaveLength(stored.length)
  const labels = (list: readonly Profile[]) => list.map(({ label }) => label)
  return {
    profiles,
    database,
    shown: () => labels(profiles.state),
    stored: async () => labels(await database.get(queryProfiles())),
  }
}

test('shows a new profile at its place in the order, under a label of its own', async () => {
  const { profiles, shown, stored } = await open(
    profile(1n, { label: 'Home', order: 1 }),
    profile(9n, { label: 'Last' }),
  )
  profiles.put(profile(5n, { label: 'Home' }))
  profiles.put(profile(7n, { label: 'First', order: 0 }))
  // The orders 0 and 1 come first. The profiles 5 and 9 have no order and follow by id.
  const expected = ['First', 'Home', 'Home(1)', 'Last']
  expect(shown()).toEqual(expected)
  await expect.poll(stored).toEqual(expected)
})

test('writes what the list holds when the turn of a write has come', async () => {
  const { profiles, stored } = await open()
  profiles.put(profile(1n, { label: 'One' }))
  profiles.put(profile(1n, { label: 'Two' }))
  profiles.put(profile(2n, { label: 'Gone' }))
  // The list loses profile 2 before its row is deleted. A put of it whose turn comes later finds
  // no such profile in the list and writes nothing, so the row does not come back.
  await profiles.del(2n)
  expect(await stored()).toEqual(['Two'])
})

test('keeps an order, and writes only what is new in it', async () => {
  const { profiles, database, shown } = await open(
    profile(1n, { label: 'A', order: 0 }),
    profile(2n, { label: 'B', order: 5 }),
    profile(3n, { label: 'C' }),
  )
  const put = vi.spyOn(profilesTable, 'put')
  // The sequence stays the same, but its numbers 0, 5 and null become 0, 1 and 2. A keeps its 0,
  // so `changes` leaves it out.
  profiles.reorder(profiles.state)
  expect(shown()).toEqual(['A', 'B', 'C'])
  await expect
    .poll(async () => (await database.get(queryProfiles())).map(({ order }) => order))
    .toEqual([0, 1, 2])
  expect(put.mock.lastCall?.[1].map(({ label }) => label)).toEqual(['B', 'C'])
})

test('renames a profile in the custom profiles that use it', async () => {
  const proxyProviders = new Map([['Line', new Map([['filter', 'JP']])]])
  const { profiles, database } = await open(
    profile(1n, { label: 'Line', type: 'url' }),
    profile(2n, {
      label: 'Mine',
      type: 'custom',
      overrides: { ...ProfileOverrides.defaults, proxyProviders },
    }),
  )
  await proxyGroupsTable.put(database, [
    { ...ProxyGroup.defaults, id: 3n, profileId: 2n, name: 'Auto', type: 'URLTest', use: ['Line'] },
  ])
  // Index 1 is the custom profile: neither profile has an order, so id 1 comes before id 2.
  const names = (list: readonly Profile[]) => [...(list[1]?.overrides.proxyProviders.keys() ?? [])]

  profiles.put(profile(1n, { label: 'Fast', type: 'url' }))
  expect(names(profiles.state)).toEqual(['Fast'])
  await expect.poll(async () => names(await database.get(queryProfiles()))).toEqual(['Fast'])
  // No polling is needed, as the group is renamed in the same transaction that stored the
  // overrides seen above.
  const [group] = await database.get(queryProxyGroups(2n))
  expect(group?.use).toEqual(['Fast'])
})
