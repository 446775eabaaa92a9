// Runs the statements of one database file, on a thread of its own.
import { flushCompileCache } from 'node:module'
import { DatabaseSync, type StatementSync, constants as sqlite } from 'node:sqlite'
import { parentPort, workerData } from 'node:worker_threads'
import {
  type Outcome,
  type PackedRows,
  packRows,
  type SqlRow,
  unpackRows,
} from '../../device/database.ts'

/** A statement to run, or the rollback of a transaction that was not committed. */
export type Request = StatementRequest | 'roll back'
export interface StatementRequest {
  text: string
  parameters: PackedRows
  inTransaction: boolean
}

interface Prepared {
  statement: StatementSync
  reads: Set<string>
  writes: Set<string>
}

/** How long a statement waits while another program, such as one for backups, uses the file. */
const timeout = 5000
const database = new DatabaseSync(workerData, { timeout, readBigInts: true, returnArrays: true })
eraseWhatIsDeleted()
/** Prepared statements by their SQL, of which the app has a few dozen. */
const statements = new Map<string, Prepared>()
/** The statement whose tables SQLite reports to the authorizer, as it does again after a change of the schema. */
let current: Pick<Prepared, 'reads' | 'writes'>

const changesRows = new Set([sqlite.SQLITE_INSERT, sqlite.SQLITE_UPDATE, sqlite.SQLITE_DELETE])
database.setAuthorizer((action, table) => {
  if (action === sqlite.SQLITE_ATTACH) return sqlite.SQLITE_DENY // ATTACH could open any file.
  if (action === sqlite.SQLITE_READ) current.reads.add(String(table))
  if (changesRows.has(action)) current.writes.add(String(table))
  return sqlite.SQLITE_OK
})

parentPort?.on('message', (request: Request) => parentPort?.postMessage(answer(request)))
// Writes the cache for the next start now: Node would do so at the thread's end, but the host terminates it.
flushCompileCache()

/** Has deleted data overwritten: else it is only marked as free, and a subscription's URL outlasts the sign-out. */
function eraseWhatIsDeleted(): void {
  try {
    database.exec('PRAGMA secure_delete = ON; PRAGMA auto_vacuum = FULL')
    const [isVacuumed] = database.prepare('PRAGMA auto_vacuum').get() as unknown as SqlRow
    // The file is from a version that didn't erase deleted data.
    if (!isVacuumed) database.exec('VACUUM')
  } catch {
    // On a full disk, the next start tries again. A damaged file also fails the first statement, which reports it.
  }
}

/** Returns the outcome of a request, or its error, which rolls the whole transaction back. Throwing ends the thread. */
function answer(request: Request): unknown {
  try {
    return request === 'roll back' ? rollBack() : run(request)
  } catch (error) {
    rollBack()
    // SQLite never writes to a file that was read-only when it was opened. The next thread opens it again.
    if (/readonly/.test(String(error))) throw error
    return error
  }
}

function rollBack(): void {
  if (database.isTransaction) database.exec('ROLLBACK')
}

function run({ text, parameters, inTransaction }: StatementRequest): Outcome {
  if (database.isTransaction !== inTransaction) throw new Error('The transaction is over')
  const { statement, reads, writes } = prepare(text)
  const all = unpackRows(parameters)
  const isBulk = all.length > 1 && !inTransaction
  let rows: SqlRow[] = []
  let changes = 0
  if (isBulk) database.exec('BEGIN')
  if (statement.columns().length > 0) {
    rows = all.flatMap((row) => statement.all(...row) as unknown as SqlRow[])
  } else {
    for (const row of all) changes += Number(statement.run(...row).changes)
  }
  if (isBulk) database.exec('COMMIT')
  // Read only now, since the columns of "*" may have changed with the schema.
  const columns = statement.columns().map(({ name }) => name)
  return { columns, rows: packRows(rows), changes, reads: [...reads], writes: [...writes] }
}

function prepare(text: string): Prepared {
  const known = statements.get(text)
  current = known ?? { reads: new Set(), writes: new Set() }
  if (known) return known
  const prepared = { ...current, statement: database.prepare(text) }
  statements.set(text, prepared)
  return prepared
}
