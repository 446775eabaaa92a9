/*
 * Runs the rule set actions with a database, a core and a test server, and checks what a download
 * changes in the files, the table and the core. `open` stores a rule set with a profile and a rule
 * that refer to it, and prepares it once, so a test begins with a downloaded set. The server's
 * response ends when `answer` ends it, which lets a test change something while the action is
 * still waiting. For the same reason an action that downloads has to run side by side with its
 * answer.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { slowServer } from '../../../host/testing/test-server.ts'
import { parseRule } from '../../core/rules/rule.ts'
import { sql } from '../../database/sql.ts'
import { connectionControlProvider } from '../../state/connection.ts'
import { override } from '../../state/container/container.ts'
import { coreHandlerProvider } from '../../state/core.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import { containerWithCore, setUpCore } from '../../state/testing/container-with-core.ts'
import { normalProfile, type Profile } from '../profile.ts'
import { profilesProvider } from '../profiles.ts'
import { profilesTable } from '../profiles-table.ts'
import { rulesTable } from '../rules/rules-table.ts'
import { ClashProvider, compiledPath, corePath, definition, path } from './clash-provider.ts'
import { clashProvidersProvider } from './clash-providers.ts'
import { clashProvidersActionProvider } from './clash-providers-action.ts'
import { clashProvidersTable, queryClashProviders } from './clash-providers-table.ts'

afterEach(() => vi.restoreAllMocks())

const custom: Profile = { ...normalProfile({ label: 'Mine' }), type: 'custom' }

/** An app with a rule set that the custom profile in use refers to, and that has been downloaded once. */
async function open(first: string) {
  const applyProfileDebounce = vi.fn()
  // The connection control is replaced, so that a request to apply the profile is just recorded
  // and can be counted.
  const state = await containerWithCore([
    override(connectionControlProvider, { applyProfileDebounce, setRunning: async () => true }),
    override(currentProfileIdProvider, custom.id),
    override(profilesProvider, [custom]),
  ])
  const { url, next } = await slowServer()
  const answer = async (content: string, meanwhile?: () => unknown) => {
    const response = await next()
    // The request has arrived but its content is still open, so this work falls in the middle of
    // the download.
    await meanwhile?.()
    response.end(content)
  }
  const actions = state.notifier(clashProvidersActionProvider)
  const [database, appPath] = [state.read(databaseProvider), state.read(appPathProvider)]
  const { files } = state.read(deviceProvider)
  const ads: ClashProvider = { ...ClashProvider.defaults, id: 1n, label: 'ads', url }
  await clashProvidersTable.put(database, [ads])
  await profilesTable.put(database, [custom])
  await rulesTable.put(database, [{ ...parseRule('RULE-SET,ads,REJECT'), profileId: custom.id }])
  // `prepare` waits for the content that `answer` sends. Awaited one after the other, the first
  // would wait for an answer that nobody has begun.
  const [prepared] = await Promise.all([actions.prepare(ads), answer(first)])
  return {
    state,
    actions,
    database,
    files,
    appPath,
    applyProfileDebounce,
    prepared,
    update: async (content: string, meanwhile?: () => unknown) => {
      const updated = actions.putProvider(prepared, prepared)
      // A rejected action rejects here as well, so tests can check the error on `update` itself.
      await Promise.all([updated, answer(content, meanwhile)])
      return await updated
    },
    stored: () => database.get(queryClashProviders()),
    /** The contents of the compiled file and of its source. */
    filesOf: (provider: ClashProvider) =>
      Promise.all([
        files.readText(path(provider, appPath)),
        files.stat(compiledPath(provider, appPath)),
      ]),
  }
}

test('renews a rule set in the core alone, while it holds the same kind of entries', async () => {
  const { state, appPath, prepared, update, applyProfileDebounce } = await open('a.com')
  // The test sets neither value: they were found from the content 'a.com' during the preparation.
  expect(prepared).toMatchObject({ behavior: 'domain', format: 'text' })
  const core = state.read(coreHandlerProvider)
  // A domain set in text is a compiled one, so `corePath` gives the `.mrs` file and `definition`
  // the format `mrs`.
  const configuration = {
    'rule-providers': { ads: definition(prepared, corePath(prepared, appPath)) },
    rules: ['RULE-SET,ads,REJECT'],
  }
  await setUpCore(state, configuration)
  const count = async () => (await core.getExternalProviders())[0]?.count
  expect(await count()).toBe(1)
  await update('a.com\nb.com')
  // The configuration was set up once, before the update, so the second entry can have reached the
  // core only by renewing this rule set.
  expect(await count()).toBe(2)
  expect(applyProfileDebounce).not.toHaveBeenCalled()
})

test('applies the profile again when a rule set has become another kind', async () => {
  const { prepared, update, stored, filesOf, applyProfileDebounce } = await open('a.com')
  // The entry now names its own rule type, which makes the set classical.
  await update('DOMAIN,a.com')
  await expect.poll(stored).toMatchObject([{ behavior: 'classical', format: 'text' }])
  // The paths depend on the id and URL, so `prepared` still leads to the right files after the
  // kind has changed. A classical set is read from its source, and the compiled file of the former
  // kind is gone.
  expect(await filesOf(prepared)).toEqual(['DOMAIN,a.com', undefined])
  expect(applyProfileDebounce.mock.calls).toEqual([[{ force: true }]])
})

// Neither answer holds an entry. The update has to fail before it touches the files, the row or
// the profile in use.
test.each(['<html>', ''])('keeps what it has when the server answers "%s"', async (page) => {
  const { prepared, update, stored, filesOf, applyProfileDebounce } = await open('a.com')
  const before = await filesOf(prepared)
  await expect(update(page)).rejects.toMatchObject({ code: 'rule_set_empty' })
  expect(await filesOf(prepared)).toEqual(before)
  expect(await stored()).toEqual([prepared])
  expect(applyProfileDebounce).not.toHaveBeenCalled()
})

test('keeps what the person does to a rule set while it is downloaded', async () => {
  const { state, database, prepared, update, stored, filesOf } = await open('a.com')
  const list = state.notifier(clashProvidersProvider)
  const renamed = { ...prepared, label: 'tracking' }
  const updated = await update('10.0.0.0/8', () => list.put(renamed))
  // The label comes from the change made during the download and the behavior from the new
  // content, so the result builds on the renamed rule set and not on the one that the update began
  // with.
  expect(updated).toEqual({ ...renamed, behavior: 'ipcidr' })
  await expect.poll(stored).toEqual([updated])

  // Here the row disappears during the download. The update still resolves, but must not bring the
  // row back or leave files that no rule set owns.
  await update('10.0.0.0/8', () => database.run(sql`DELETE FROM clash_providers`))
  expect(await stored()).toEqual([])
  expect(await filesOf(prepared)).toEqual([undefined, undefined])
})

test('makes only the file that is missing before the core reads it', async () => {
  const { state, actions, files, appPath, prepared, database, stored } = await open('a.com')
  const compile = vi.spyOn(state.read(coreHandlerProvider), 'compileRuleSet')
  // Both files exist, so the same object comes back and nothing is compiled.
  expect(await actions.prepare(prepared)).toBe(prepared)
  expect(compile).not.toHaveBeenCalled()
  await files.remove(compiledPath(prepared, appPath))
  await database.run(sql`DELETE FROM clash_providers`)
  const stale: ClashProvider = { ...prepared, behavior: 'ipcidr' }
  // The source file is still there, and no answer is started for a new download. Its content
  // corrects the wrong behavior from 'ipcidr' to 'domain', and the missing file is compiled once.
  expect(await actions.prepare(stale)).toEqual(prepared)
  expect(compile.mock.calls).toEqual([[expect.any(String), '']])
  expect(await files.stat(compiledPath(prepared, appPath))).toBeDefined()
  // The row was deleted before the preparation, and correcting the behavior must not insert it
  // again.
  expect(await stored()).toEqual([])
})
