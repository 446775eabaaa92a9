/*
 * Checks the automatic renewal of icon sets, scripts and rule sets. The tests fill the database
 * with entries of different ages, call `autoUpdate`, and observe which addresses are asked and
 * which keys are shown as updating. One entry that fails must not stop the others, a second run
 * must not start beside the first, and a setting turns the whole renewal off.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { slowServer, testServer } from '../../../host/testing/test-server.ts'
import { watchWarnings } from '../../common/log/testing/watch-warnings.ts'
import { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { override } from '../../state/container/container.ts'
import { type CoreStatus, coreStatusProvider } from '../../state/core-status.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { updatingKeysProvider } from '../../state/updating-keys.ts'
import { IconSet } from '../icon-sets/icon-set.ts'
import { iconSetsTable, queryIconSets } from '../icon-sets/icon-sets-table.ts'
import { ClashProvider } from '../rule-sets/clash-provider.ts'
import { clashProvidersActionProvider } from '../rule-sets/clash-providers-action.ts'
import { clashProvidersTable } from '../rule-sets/clash-providers-table.ts'
import { scriptsTable } from '../scripts/scripts-table.ts'
import { resourcesActionProvider } from './resources-action.ts'

afterEach(() => vi.restoreAllMocks())

/**
 * Ages of 23 and 25 hours are used below, one on each side of the limit for renewal, which
 * therefore lies between them.
 */
const ago = (hours: number) => new Date(Date.now() - hours * 60 * 60 * 1000)
/**
 * Without a time the set has never been renewed, and so counts as due.
 */
const iconSet = (id: bigint, url: string, lastUpdateTime: Date | null = null): IconSet => ({
  ...IconSet.defaults,
  id,
  name: `${id}`,
  url,
  icons: [],
  lastUpdateTime,
})

// The only difference between the cases is the rule set, which is renewed only while the core is
// connected. The order matters too: icon sets, then scripts, then rule sets.
test.each<[CoreStatus, string[]]>([
  ['connected', ['/broken', '/icons', '/script', 'ads']],
  ['disconnected', ['/broken', '/icons', '/script']],
])('renews what has grown old, whatever fails; the core is %s', async (status, expected) => {
  const asked: string[] = []
  // The first icon set gets a page instead of JSON, and every other request gets a valid set with
  // one icon.
  const port = await testServer(({ url = '' }, response) => {
    asked.push(url)
    response.end(url === '/broken' ? '<html>' : '{"icons":[{"url":"https://icons.test/jp.png"}]}')
  })
  const server = `http://127.0.0.1:${port}`
  const state = await testContainer([override(coreStatusProvider, status)])
  const database = state.read(databaseProvider)
  await iconSetsTable.put(database, [
    iconSet(1n, `${server}/broken`),
    iconSet(2n, `${server}/new`, ago(23)),
    iconSet(3n, `${server}/icons`, ago(25)),
    iconSet(4n, ''),
  ])
  const script = { label: 'Mine', order: null, url: `${server}/script` }
  // Script 5 is due, script 6 is too recent, and script 7 is old but has no address to load from.
  await scriptsTable.put(database, [
    { ...script, id: 5n, lastUpdateTime: ago(25) },
    { ...script, id: 6n, lastUpdateTime: ago(23) },
    { ...script, id: 7n, lastUpdateTime: ago(25), url: null },
  ])
  const provider = { ...ClashProvider.defaults, id: 8n, label: 'ads', url: 'https://rules.test' }
  await clashProvidersTable.put(database, [provider, { ...provider, id: 9n, url: '' }])
  const rules = vi.spyOn(state.notifier(clashProvidersActionProvider), 'putProvider')
  // Rule sets are not loaded from the server here. The replacement notes the label in the same
  // list as the requests, which makes the order across all kinds visible, and returns a provider
  // as its result.
  rules.mockImplementation(async ({ label }) => (asked.push(label), provider))
  const warnings = watchWarnings()

  await state.notifier(resourcesActionProvider).autoUpdate()
  expect(asked).toEqual(expected)
  // The broken set is reported once, with its id, and the entries after it were still asked.
  expect(warnings).toEqual(['auto update 1: Not a valid icon set'])
  const icons = async () => (await database.get(queryIconSets())).map((set) => set.icons.length)
  // Only set 3 has gained an icon. Set 1 got no valid answer and set 2 was not yet due.
  await expect.poll(icons).toEqual([0, 0, 1, 0])
})

test('shows what it renews, and runs once at a time', async () => {
  const { url, next } = await slowServer()
  const state = await testContainer()
  const actions = state.notifier(resourcesActionProvider)
  await iconSetsTable.put(state.read(databaseProvider), [iconSet(1n, url)])
  // Not awaited, because the server holds its answer back and the run has to be observed halfway.
  const running = actions.autoUpdate()
  const answer = await next()
  expect(state.read(updatingKeysProvider)).toEqual(new Set(['icon_set_1']))
  // The first run is still waiting, so this call has to return without a request of its own. A
  // second request would stay unanswered and block the test.
  await actions.autoUpdate()
  // The renewal ends with an error, and the key must disappear all the same.
  answer.writeHead(500).end()
  await running
  expect(state.read(updatingKeysProvider)).toEqual(new Set())
})

test('renews nothing when a person has switched it off', async () => {
  const settings = { ...PatchClashConfig.defaults, geoAutoUpdate: false }
  const state = await testContainer([override(patchClashConfigProvider, settings)])
  // This set has never been renewed, so it would be due if the setting did not prevent it.
  await iconSetsTable.put(state.read(databaseProvider), [iconSet(1n, 'https://icons.test')])
  const actions = state.notifier(resourcesActionProvider)
  const update = vi.spyOn(actions, 'updateIconSet')
  await actions.autoUpdate()
  expect(update).not.toHaveBeenCalled()
})
