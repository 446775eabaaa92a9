/*
 * Checks what updating a script does around its download: applying the current profile again, and
 * coping with a record that is deleted or given another URL meanwhile. The server holds back each
 * response until the test calls answer, so a test can change the database at a moment when the
 * request has arrived but its reply has not. The connection control is replaced by a mock that
 * records whether the profile was applied.
 */
import { expect, test, vi } from 'vitest'
import { slowServer } from '../../../host/testing/test-server.ts'
import { sql } from '../../database/sql.ts'
import { connectionControlProvider } from '../../state/connection.ts'
import { override } from '../../state/container/container.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { currentProfileProvider } from '../current-profile.ts'
import { normalProfile, type Profile } from '../profile.ts'
import { content, type Script } from './script.ts'
import { scriptsActionProvider } from './scripts-action.ts'
import { queryScripts, scriptsTable } from './scripts-table.ts'

/** An app whose current profile runs the script 7, with that script and another one. */
async function open() {
  const { url, next } = await slowServer()
  const applyProfileDebounce = vi.fn()
  // The scriptId ties the current profile to the script "used"; "other" differs in that no profile
  // here runs it.
  const profile: Profile = { ...normalProfile({}), extendType: 'script', scriptId: 7n }
  const state = await testContainer([
    override(connectionControlProvider, { applyProfileDebounce, setRunning: async () => true }),
    override(currentProfileProvider, profile),
  ])
  const database = state.read(databaseProvider)
  const used: Script = { id: 7n, label: 'Mine', lastUpdateTime: new Date(0), url, order: 1 }
  const other: Script = { ...used, id: 8n, order: 2 }
  await scriptsTable.put(database, [used, other])
  return {
    database,
    used,
    other,
    applyProfileDebounce,
    update: (script: Script) => state.notifier(scriptsActionProvider).updateScript(script),
    /** Answers the next download, and returns the requested URL. */
    answer: async (text: string, meanwhile?: () => unknown) => {
      // The order matters: the request is in, then the change happens, and only then does the text
      // go out.
      const response = await next()
      await meanwhile?.()
      response.end(text)
      return response.req.url
    },
    stored: () => database.get(queryScripts()),
    textOf: (script: Script) =>
      content(script, state.read(appPathProvider), state.read(deviceProvider).files),
  }
}

test('applies the profile again that runs an updated script, and no other', async () => {
  const { used, other, update, answer, stored, textOf, applyProfileDebounce } = await open()
  // The update can't finish before its answer, so awaiting it first would hang.
  await Promise.all([update(other), answer('// other')])
  expect(applyProfileDebounce).not.toHaveBeenCalled()
  await Promise.all([update(used), answer('// used')])
  expect(applyProfileDebounce).toHaveBeenCalledOnce()
  expect(await textOf(used)).toBe('// used')
  const isNew = async () =>
    (await stored()).map(({ lastUpdateTime }) => lastUpdateTime > used.lastUpdateTime)
  // Both scripts started at time 0, so any real update is later.
  await expect.poll(isNew).toEqual([true, true])
})

test('leaves nothing of a script that was deleted while it was downloaded', async () => {
  const { database, used, other, update, answer, stored, textOf } = await open()
  const forget = () => database.run(sql`DELETE FROM scripts WHERE id = ${used.id}`)
  await Promise.all([update(used), answer('// old', forget)])
  expect(await stored()).toEqual([other])
  // A late download must not leave a file behind for a record that is gone.
  expect(await textOf(used)).toBeUndefined()
})

test('ends with the text of the last address', async () => {
  const { database, used, update, answer, stored, textOf } = await open()
  const url = `${used.url}new`
  const move = () => database.run(sql`UPDATE scripts SET url = ${url} WHERE id = ${used.id}`)
  // Not awaited yet, because this single update spans both downloads answered below.
  const updated = update(used)
  await answer('// old', move)
  // The record's URL changed during the first download, so a second request must go to the new
  // address.
  expect(await answer('// new')).toBe('/new')
  await updated
  expect(await textOf(used)).toBe('// new')
  // The empty object matches any record, so of the other script only its presence is checked.
  await expect.poll(stored).toMatchObject([{ url }, {}])
})
