/*
 * Tests `Database` on a fresh test device: when watchers are told, what a failed transaction
 * leaves behind and how a newer file is treated. Watchers read in the background, so the tests
 * call `settled` before they look at what was told.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { SqlDatabase } from '../../device/database.ts'
import { testDevice } from '../../host/testing/test-device.ts'
import { NewerDataException } from '../common/exceptions.ts'
import { FileConnection } from './connection.ts'
import { Database } from './database.ts'
import { schemaVersion } from './schema.ts'
import { type Query, rawSql, sql } from './sql.ts'

let file: SqlDatabase
let database: Database

beforeEach(() => {
  file = testDevice().database
  database = new Database(file)
})

const addScript = (id: bigint) =>
  sql`INSERT INTO scripts (id, label, last_update_time) VALUES (${id}, 'Mine', 0)`

const scriptIds: Query<unknown> = {
  ...sql`SELECT id FROM scripts ORDER BY id`,
  read: (rows) => rows.map(({ id }) => id),
}

const noFailure = () => expect.unreachable()

/** Waits for all earlier statements, since they run in order. */
const settled = () => database.run(sql`SELECT 1`)

// The change to icon_sets wakes nobody, as the query reads only scripts. The two inserts of the
// transaction are told together after its commit, and script 4 comes after `stop`.
test('tells the answer now and once after each change, until it is stopped', async () => {
  const tell = vi.fn()
  const stop = database.watch(scriptIds)(tell, noFailure)
  await settled()
  await database.run(addScript(1n))
  await settled()
  await database.run(sql`DELETE FROM icon_sets`)
  await database.transaction(async (transaction) => {
    await transaction.run(addScript(2n))
    await transaction.run(addScript(3n))
    expect(await transaction.get(scriptIds)).toEqual([1n, 2n, 3n])
  })
  await settled()
  stop()
  await database.run(addScript(4n))
  await settled()
  expect(tell.mock.calls).toEqual([[[]], [[1n]], [[1n, 2n, 3n]]])
})

// A failed query leaves the follower's `reads` undefined, so a change of any table makes it try
// again.
test('asks again after any change when there was no answer yet', async () => {
  const tell = vi.fn()
  const fail = vi.fn()
  database.watch({ ...rawSql('SELECT * FROM later'), read: (rows) => rows })(tell, fail)
  await settled()
  expect(fail).toHaveBeenCalledOnce()
  await database.run(rawSql('CREATE TABLE later (id INTEGER)'))
  await settled()
  expect(tell.mock.calls).toEqual([[[]]])
})

test('keeps nothing of a transaction that fails, and lets others wait for its end', async () => {
  const tell = vi.fn()
  database.watch(scriptIds)(tell, noFailure)
  await settled()
  const failure = new Error('No')
  let seenByOthers: unknown
  const work = database.transaction(async (transaction) => {
    await transaction.run(addScript(1n))
    // Not awaited here: this read waits for the transaction to end, so awaiting it within the work
    // would be a deadlock.
    seenByOthers = database.get(scriptIds)
    await transaction.run(addScript(2n))
    throw failure
  })
  await expect(work).rejects.toBe(failure)
  expect(await seenByOthers).toEqual([])
  // The one call is the first answer; changes are told only after a commit.
  expect(tell).toHaveBeenCalledOnce()
})

// Deletions cascade through foreign keys, so watchers of the dependent tables have to wake too,
// even though the tables are empty here.
test.each([
  ['profiles', 'profiles rules disabled_rules proxy_groups proxy_dialers'],
  ['rules', 'rules disabled_rules'],
  ['custom_proxies', 'custom_proxies proxy_dialers'],
  ['mitm_modules', 'mitm_modules'],
])('a delete in %s wakes whoever watches %s', async (table, woken) => {
  // The list comes from the schema itself, so a new table is watched without a change to this
  // test.
  const tables = await database.rows(sql`SELECT name FROM sqlite_schema WHERE type = 'table'`)
  const told = new Set<string>()
  for (const { name } of tables) {
    const query = { ...rawSql(`SELECT * FROM ${name}`), read: () => [] }
    database.watch(query)(() => told.add(String(name)), noFailure)
  }
  await settled()
  // Forgets the first answers, which every watcher gets without any change.
  told.clear()
  await database.run(rawSql(`DELETE FROM ${table} WHERE true`))
  await settled()
  expect(told).toEqual(new Set(woken.split(' ')))
})

test('leaves the file of a newer version alone', async () => {
  // A `FileConnection` doesn't migrate, so it can set the version before `Database` opens the
  // file, and later show that no table was created.
  const asItIs = new FileConnection(file)
  await asItIs.run(rawSql(`PRAGMA user_version = ${schemaVersion + 1}`))
  await expect(database.run(addScript(1n))).rejects.toThrow(NewerDataException)
  expect(await asItIs.rows(sql`SELECT * FROM sqlite_schema`)).toEqual([])
})
