/*
 * Checks that putting a rule set under a new label carries the new name into the overrides and
 * rules of custom profiles, all or nothing. Each test fills a fresh container through open, puts
 * the renamed record, and polls, since the call to put is not awaited. The constants before and
 * after describe the whole stored state, so a partial rename would match neither.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { watchWarnings } from '../../common/log/testing/watch-warnings.ts'
import { parseRule, ruleLine } from '../../core/rules/rule.ts'
import { ProfileOverrides } from '../../settings/profile-overrides.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { normalProfile } from '../profile.ts'
import { profilesProvider } from '../profiles.ts'
import { profilesTable, queryProfiles } from '../profiles-table.ts'
import { queryProfileRules, rulesTable } from '../rules/rules-table.ts'
import { ClashProvider } from './clash-provider.ts'
import { clashProvidersProvider } from './clash-providers.ts'
import { clashProvidersTable, queryClashProviders } from './clash-providers-table.ts'

// The last test spies on the shared profilesTable and on console, and those spies would otherwise
// outlast it.
afterEach(() => vi.restoreAllMocks())

const ads: ClashProvider = { ...ClashProvider.defaults, id: 1n, label: 'ads', url: '' }
const custom = 2n
const other = 3n

/** A rule set that a custom profile, its rule and the rule of another profile refer to. */
async function open() {
  const state = await testContainer()
  const database = state.read(databaseProvider)
  const { defaults } = ProfileOverrides
  const sniffer = { ...defaults.sniffer, skipDomain: ['rule-set:ads'] }
  await clashProvidersTable.put(database, [ads])
  await profilesTable.put(database, [
    { ...normalProfile({}), id: custom, type: 'custom', overrides: { ...defaults, sniffer } },
    { ...normalProfile({}), id: other },
  ])
  // Each id serves twice, as the rule's own id and as that of the profile owning it.
  await rulesTable.put(
    database,
    [custom, other].map((id) => ({ ...parseRule('RULE-SET,ads,REJECT', id), profileId: id })),
  )
  return {
    state,
    providers: state.notifier(clashProvidersProvider),
    stored: async () => ({
      labels: (await database.get(queryClashProviders())).map(({ label }) => label),
      overrides: (await database.get(queryProfiles()))[0]?.overrides.sniffer.skipDomain,
      rules: [
        ...(await database.get(queryProfileRules(custom))),
        ...(await database.get(queryProfileRules(other))),
      ].map(ruleLine),
    }),
  }
}

const before = {
  labels: ['ads'],
  overrides: ['rule-set:ads'],
  rules: ['RULE-SET,ads,REJECT', 'RULE-SET,ads,REJECT'],
}
/**
 * The second rule keeps "ads" because its profile isn't custom, and only rules of custom profiles
 * are renamed.
 */
const after = {
  labels: ['tracking'],
  overrides: ['rule-set:tracking'],
  rules: ['RULE-SET,tracking,REJECT', 'RULE-SET,ads,REJECT'],
}

test.each([true, false])(
  'renames a rule set in the custom profiles that use it; the list is loaded: %s',
  async (isLoaded) => {
    const { state, providers, stored } = await open()
    // Without this step the former label can't come from the list, so store has to find it in the
    // database.
    if (isLoaded) await state.ready(clashProvidersProvider)
    providers.put({ ...ads, label: 'tracking' })
    await expect.poll(stored).toEqual(after)
    // The profiles held in memory must show the new name too, not just the database.
    const [profile] = state.read(profilesProvider)
    expect(profile?.overrides.sniffer.skipDomain).toEqual(after.overrides)
  },
)

test('renames nothing when a part of it fails', async () => {
  const { state, providers, stored } = await open()
  const list = await state.ready(clashProvidersProvider)
  const warnings = watchWarnings()
  const banner = vi.spyOn(console, 'info').mockReturnValue()
  // Set only after open, which itself needs profilesTable.put to store the profiles.
  vi.spyOn(profilesTable, 'put').mockRejectedValue(new Error('Disk full'))
  providers.put({ ...ads, label: 'tracking' })
  await expect.poll(() => banner.mock.calls).toHaveLength(1)
  expect(warnings).toHaveLength(1)
  expect(await stored()).toEqual(before)
  // toBe compares identity: after the failure the notifier must hold the very list it had before.
  expect(providers.value).toBe(list)
  expect(state.read(profilesProvider)[0]?.overrides.sniffer.skipDomain).toEqual(before.overrides)
})
