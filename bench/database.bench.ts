// Rules written and read by the app, over the socket and with the host as a process of its own, beside a plain prepared
// statement in one transaction.

import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { Rule } from '../app/core/rules/rule.ts'
import { Database } from '../app/database/database.ts'
import { sql } from '../app/database/sql.ts'
import { queryGlobalRules, rulesTable } from '../app/profiles/rules/rules-table.ts'
import type { SqlDatabase } from '../device/database.ts'
import { openPage } from '../host/testing/open-page.ts'
import { scratchFolder } from '../tools/scratch-folder.ts'
import { median } from './measuring/figures.ts'

const rounds = 11
/**
 * The order is compared as text, so its number is padded: d00002 comes before d00010, where d2
 * would come after d10.
 */
const rules = Array.from(
  { length: 75_000 },
  (_, index): Rule => ({
    ...Rule.defaults,
    id: BigInt(index) + 2n ** 60n,
    ruleAction: 'DOMAIN_SUFFIX',
    content: `host-${index}.example.com`,
    ruleTarget: `Group ${index % 9}`,
    order: `d${String(index).padStart(5, '0')}`,
  }),
)

await using cleanUp = new AsyncDisposableStack()
const folder = scratchFolder(cleanUp)
/**
 * The host's output is piped because the address of its page is read from it, while its errors go
 * straight to the terminal.
 */
const host = spawn(process.execPath, ['host/main.ts', '--no-open', '--data', folder], {
  stdio: ['ignore', 'pipe', 'inherit'],
})
const [line] = await once(host.stdout, 'data')
const { socket, connection } = openPage(String(line).match(/http:\S+/)?.[0] ?? '')
const { device } = await connection
let calls = 0
/**
 * Each method that the database looks up on the service counts as one call, which the check after
 * writing relies on.
 */
const database = new Database(
  new Proxy(device.database, {
    get(service, method) {
      calls++
      return service[method as keyof SqlDatabase]
    },
  }),
)

const plain = new DatabaseSync(join(folder, 'plain.sqlite'))
/**
 * The plain database gets the same tables and indexes as the app's, so both do the same work.
 * Indexes that SQLite makes by itself have no SQL and are left out.
 */
const schema = await database.rows(sql`
  SELECT sql FROM sqlite_schema WHERE tbl_name IN ('profiles', 'rules') AND sql IS NOT NULL`)
for (const { sql } of schema) plain.exec(String(sql))
/**
 * The INSERT names no columns, so these ten values must stay in the order of the table's columns.
 */
const values = rules.map(({ id, ruleAction, content, ruleTarget, order }) => [
  id,
  null,
  ruleAction,
  content,
  ruleTarget,
  null,
  null,
  0,
  0,
  order,
])
const insert = plain.prepare('INSERT INTO rules VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)')
const select = plain.prepare('SELECT * FROM rules WHERE profile_id IS NULL ORDER BY "order"')
// The ids are too large for a number, and node:sqlite throws on such a value unless it may return
// bigints.
select.setReadBigInts(true)

const times: Record<string, { app: number[]; plain: number[] }> = {
  'write 50,000': { app: [], plain: [] },
  'read 75,000': { app: [], plain: [] },
}
async function measure(what: string, who: 'app' | 'plain', task: () => unknown): Promise<void> {
  const start = performance.now()
  await task()
  times[what]?.[who].push(performance.now() - start)
}

const write = (count: number) => rulesTable.put(database, rules.slice(0, count))
const writePlain = (count: number) => {
  // Without the transaction, each insert would be committed by itself, which is far slower.
  plain.exec('BEGIN')
  for (const row of values.slice(0, count)) insert.run(...row)
  plain.exec('COMMIT')
}
for (let round = 0; round < rounds; round++) {
  // The same ids are written in each round, so both tables are emptied first, outside the measured
  // time.
  await database.run(sql`DELETE FROM rules`)
  plain.exec('DELETE FROM rules')
  calls = 0
  await measure('write 50,000', 'app', () => write(50_000))
  // The count was set to zero after the deletion, so it covers the write alone: 50,000 rules must
  // travel in a single call.
  if (calls !== 1) throw new Error(`Written in ${calls} calls`)
  await measure('write 50,000', 'plain', () => writePlain(50_000))
  await database.run(sql`DELETE FROM rules`)
  plain.exec('DELETE FROM rules')
  // Reading needs all 75,000 rules, so they are written anew without being timed.
  await write(75_000)
  writePlain(75_000)
  await measure('read 75,000', 'app', () => database.get(queryGlobalRules()))
  await measure('read 75,000', 'plain', () => select.all())
}

let told = 0
const stop = database.watch(queryGlobalRules())(() => told++, console.error)
// Waiting for a small query before and after the change gives the watched list time to be read.
// The first reading comes from the watching itself, so it is subtracted below.
await database.rows(sql`SELECT 1`)
await rulesTable.put(database, rules.slice(0, 1))
await database.rows(sql`SELECT 1`)
stop()

console.table(
  Object.fromEntries(
    Object.entries(times).map(([what, { app, plain }]) => [
      what,
      {
        'app (ms)': Math.round(median(app)),
        'plain (ms)': Math.round(median(plain)),
        ratio: (median(app) / median(plain)).toFixed(2),
      },
    ]),
  ),
)
console.log(
  `A list that is watched is read again ${told - 1} time(s) when one of its rules changes.`,
)
plain.close()
socket.close()
host.kill()
// The folder is removed when this module ends, so the host must have stopped using it by then.
await once(host, 'exit')
