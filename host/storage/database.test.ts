/*
 * Tests the SQL database of a device through its asynchronous interface, and in one case through
 * two pages of the same host. Small helpers fill and read a table of numbers, and hold a
 * transaction open until the test ends it. Tests about the file itself also open it with their own
 * connection or read its bytes.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { expect, test } from 'vitest'
import { packRows, type SqlDatabase, type SqlRow, unpackRows } from '../../device/database.ts'
import { takeOverPath } from '../../device/protocol.ts'
import { temporaryFolder, testDevice } from '../testing/test-device.ts'
import { connectPage, testHost } from '../testing/test-host.ts'

/**
 * One row without values makes the statement run once; an empty list of rows would run it zero
 * times.
 */
const run = (database: SqlDatabase, text: string, transaction?: number) =>
  database.run(text, packRows([[]]), transaction)

/** Begins a transaction. Returns its number and the function that ends it. */
async function begin(database: SqlDatabase): Promise<[transaction: number, end: () => void]> {
  // The promise of `transaction` settles only after the signal aborts, so awaiting it here would
  // hang. The number arrives through the callback instead, and `reject` matters only when BEGIN
  // fails.
  const end = new AbortController()
  const transaction = await new Promise<number>((resolve, reject) => {
    database.transaction(resolve, end.signal).catch(reject)
  })
  return [transaction, () => end.abort()]
}

async function withNumbers(database: SqlDatabase, ...numbers: bigint[]): Promise<SqlDatabase> {
  await run(database, 'CREATE TABLE numbers (value INTEGER PRIMARY KEY)')
  await insert(database, ...numbers)
  return database
}

const insert = (database: SqlDatabase, ...numbers: bigint[]) =>
  database.run('INSERT INTO numbers VALUES (?)', packRows(numbers.map((number) => [number])))

const numbersIn = async (database: SqlDatabase, transaction?: number): Promise<SqlRow> =>
  unpackRows(
    (await run(database, 'SELECT value FROM numbers ORDER BY value', transaction)).rows,
  ).flat()

test('runs a statement for all rows of parameters, or for none', async () => {
  // 2n ** 62n is beyond what a JavaScript number holds exactly, so it comes back unchanged only if
  // integers are read as bigints.
  const database = await withNumbers(testDevice().database, 2n ** 62n, -1n)
  expect(await insert(database, 1n, 2n)).toMatchObject({ changes: 2 })
  // 3 and 4 go in before 1 collides with the row that exists. Several rows outside a transaction
  // get one of their own, so the failure takes 3 and 4 out again.
  await expect(insert(database, 3n, 4n, 1n)).rejects.toThrow('UNIQUE constraint failed')
  expect(await numbersIn(database)).toEqual([-1n, 1n, 2n, 2n ** 62n])
})

test('a transaction has the database for itself, and stays only when it was committed', async () => {
  const database = await withNumbers(testDevice().database, 1n)
  const [first, endFirst] = await begin(database)
  await run(database, 'DELETE FROM numbers', first)
  // Not awaited: the read queues behind the open transaction, which ends only at `endFirst()`
  // below. Awaiting it here would wait forever.
  const seenByOthers = numbersIn(database)
  const next = begin(database)
  expect(await numbersIn(database, first)).toEqual([])
  endFirst()
  expect(await seenByOthers).toEqual([1n])

  const [second, endSecond] = await next
  await expect(run(database, 'DELETE FROM numbers', first)).rejects.toThrow('is over')
  await run(database, 'INSERT INTO numbers VALUES (2)', second)
  await database.commit(second)
  // The number is still the open one until `endSecond()`, so this request reaches the thread,
  // which refuses it because SQLite has no transaction after the COMMIT.
  await expect(run(database, 'DELETE FROM numbers', second)).rejects.toThrow('is over')
  endSecond()
  expect(await numbersIn(database)).toEqual([1n, 2n])
})

test('a failed statement undoes its transaction, and nothing runs behind it', async () => {
  const database = await withNumbers(testDevice().database, 1n)
  const [transaction, end] = await begin(database)
  // Sent without waiting for each other. The second insert repeats the key 2 and rolls everything
  // back; the third would then be stored on its own if the thread didn't check that the
  // transaction still exists.
  const outcomes = await Promise.allSettled([
    run(database, 'INSERT INTO numbers VALUES (2)', transaction),
    run(database, 'INSERT INTO numbers VALUES (2)', transaction),
    run(database, 'INSERT INTO numbers VALUES (3)', transaction),
    database.commit(transaction),
  ])
  end()
  expect(outcomes.map(({ status }) => status)).toEqual([
    'fulfilled',
    'rejected',
    'rejected',
    'rejected',
  ])
  expect(await numbersIn(database)).toEqual([1n])
})

test('the transaction of a page that went away is undone', async () => {
  const host = await testHost()
  const first = await connectPage(host.pageAddress())
  await withNumbers(first.device.database, 1n)
  const [transaction] = await begin(first.device.database)
  await run(first.device.database, 'DELETE FROM numbers', transaction)

  // Nobody ends the first page's transaction, so this page's read gets its turn only if losing the
  // first page does.
  const second = await connectPage(host.pageAddress(), takeOverPath)
  expect(await numbersIn(second.device.database)).toEqual([1n])
})

test('names the tables behind a statement, those behind a cascade too', async () => {
  const { database } = testDevice()
  await run(database, 'CREATE TABLE a (id INTEGER PRIMARY KEY)')
  for (const [table, parent] of ['ba', 'cb', 'da']) {
    const reference = `INTEGER REFERENCES ${parent} ON DELETE CASCADE`
    await run(database, `CREATE TABLE ${table} (id INTEGER PRIMARY KEY, parent ${reference})`)
  }
  const tables = async (text: string) => {
    const { reads, writes } = await run(database, text)
    return { reads: reads.toSorted(), writes: writes.toSorted() }
  }
  // The same text is run under both settings, so the second run uses the stored statement. SQLite
  // prepares it again after the change, and the cascade's tables must join its sets. No row has
  // the id 5: the names don't depend on matching rows.
  await run(database, 'PRAGMA foreign_keys = OFF')
  const remove = 'DELETE FROM a WHERE id = 5'
  expect(await tables(remove)).toEqual({ reads: ['a'], writes: ['a'] })
  await run(database, 'PRAGMA foreign_keys = ON')
  expect(await tables(remove)).toMatchObject({ writes: ['a', 'b', 'c', 'd'] })
  const put = 'INSERT INTO a VALUES (5) ON CONFLICT DO UPDATE SET id = 6'
  expect(await tables(put)).toMatchObject({ writes: ['a'] })
  const select = 'SELECT * FROM c WHERE id NOT IN (SELECT id FROM d)'
  expect(await tables(select)).toEqual({ reads: ['c', 'd'], writes: [] })
})

test('nothing that was deleted stays in the file, whenever that was', async () => {
  const dataFolder = temporaryFolder()
  const path = join(dataFolder, 'database.sqlite')
  // A plain connection leaves deleted text in the file's free space, as the first check confirms
  // with tokens such as token-15.
  const former = new DatabaseSync(path)
  former.exec(`
    CREATE TABLE links AS
      WITH RECURSIVE count(n) AS (SELECT 0 UNION ALL SELECT n + 1 FROM count WHERE n < 999)
      SELECT 'token-' || n AS link FROM count;
    DELETE FROM links WHERE link LIKE '%5%'`)
  former.close()
  const linksWith = (digit: number) =>
    readFileSync(path, 'latin1').match(RegExp(`token-\\d*${digit}`, 'g')) ?? []
  expect(linksWith(5)).not.toEqual([])

  const { database } = testDevice({ dataFolder })
  // Any first statement starts the thread, which rebuilds the file with VACUUM on opening it.
  await run(database, 'SELECT * FROM links')
  expect(linksWith(5)).toEqual([])
  await run(database, "DELETE FROM links WHERE link LIKE '%7%'")
  expect(linksWith(7)).toEqual([])
  expect(linksWith(6)).not.toEqual([])
})

test('a write waits while another program reads', async () => {
  const dataFolder = temporaryFolder()
  const path = join(dataFolder, 'database.sqlite')
  const database = await withNumbers(testDevice({ dataFolder }).database, 1n)
  using other = new DatabaseSync(path)
  other.exec('BEGIN; SELECT * FROM numbers')
  const writing = insert(database, 2n)
  // The journal shows that the write has begun while the reader still holds its lock. The race
  // also ends the wait if the write fails or finishes early.
  await Promise.race([writing, expect.poll(() => existsSync(`${path}-journal`)).toBe(true)])
  other.exec('COMMIT')
  await writing
  expect(await numbersIn(database)).toEqual([1n, 2n])
})

test('writes again once the file is no longer read-only', async () => {
  const database = await withNumbers(testDevice().database, 1n)
  // From then on SQLite answers as if the file had been read-only when it was opened.
  await run(database, 'PRAGMA query_only = ON')
  await expect(insert(database, 2n)).rejects.toThrow('attempt to write a readonly database')
  await insert(database, 2n)
  expect(await numbersIn(database)).toEqual([1n, 2n])
})

test('reaches no other file', async () => {
  const { database } = testDevice()
  const other = join(temporaryFolder(), 'other.sqlite')
  await expect(run(database, `ATTACH '${other}' AS other`)).rejects.toThrow('not authorized')
  // VACUUM INTO attaches its target internally, so the ban on ATTACH stops it too.
  await expect(run(database, `VACUUM INTO '${other}'`)).rejects.toThrow('denied')
})

test('can be cleared, damaged or not', async () => {
  const dataFolder = temporaryFolder()
  writeFileSync(join(dataFolder, 'database.sqlite'), 'This is no database.'.repeat(100))
  const { database } = testDevice({ dataFolder })
  await expect(withNumbers(database)).rejects.toThrow('not a database')
  await database.clear()
  // Creating the table again works only if `clear` has removed the old file, here and after the
  // second call.
  await withNumbers(database, 1n)
  await database.clear()
  await withNumbers(database)
  expect(await numbersIn(database)).toEqual([])
})
