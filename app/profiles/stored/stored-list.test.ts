/*
 * Runs stored lists against a test database through their providers, from the write or the changed
 * row to what listeners get. One test follows a list that is edited, the other a list whose rows
 * become unreadable. Rows reach the list asynchronously, hence the polling after each change.
 */
import { expect, test } from 'vitest'
import { parseRule } from '../../core/rules/rule.ts'
import { sql } from '../../database/sql.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { globalRulesProvider } from '../rules/global-rules.ts'
import { rulesTable } from '../rules/rules-table.ts'
import type { Script } from '../scripts/script.ts'
import { scriptsProvider } from '../scripts/scripts.ts'
import { queryScripts, scriptsTable } from '../scripts/scripts-table.ts'

const script = (id: bigint, order: number | null = null): Script => ({
  id,
  label: `${id}`,
  lastUpdateTime: new Date(0),
  url: null,
  order,
})

test('shows a record in its place or at the end, and in the order of the table once it is stored', async () => {
  const state = await testContainer()
  const database = state.read(databaseProvider)
  await scriptsTable.put(database, [script(1n, 1), script(2n, 2)])
  const scripts = state.notifier(scriptsProvider)
  const ids = () => scripts.value?.map(({ id }) => id)
  state.listen(scriptsProvider, () => {})
  await state.ready(scriptsProvider)

  scripts.put(script(3n, 0))
  scripts.put({ ...script(1n, 5), label: 'New' })
  // Nothing was awaited since the two calls, so this is the optimistic list: 3 is appended despite
  // its order 0, and 1 is replaced at index 0 despite its order 5.
  expect(scripts.value?.map(({ label }) => label)).toEqual(['New', '2', '3'])
  // Once both writes have ended, the rows are read in table order: 0, 2, 5 give the ids 3, 2, 1.
  await expect.poll(ids).toEqual([3n, 2n, 1n])
  expect(await database.get(queryScripts())).toEqual(scripts.value)
})

test('keeps the list when the rows can no longer be read, and tells only what changes it', async () => {
  const state = await testContainer()
  const database = state.read(databaseProvider)
  const heard: unknown[] = []
  state.listen(globalRulesProvider, ({ value }) => heard.push(value?.length))
  await state.ready(globalRulesProvider)
  await rulesTable.put(database, [parseRule('MATCH,Auto', 1n)])
  await expect.poll(() => heard).toEqual([0, 1])
  await database.run(sql`UPDATE rules SET rule_action = 'UNKNOWN'`)
  // The status has to be polled from the provider, because listeners aren't told of a failure
  // while there is a list.
  await expect.poll(() => state.read(globalRulesProvider).status).toBe('failed')
  expect(state.read(globalRulesProvider).value).toHaveLength(1)
  // Still the two lengths from before: the empty list and the one with the stored rule.
  expect(heard).toEqual([0, 1])
})
