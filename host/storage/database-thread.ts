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

/** Asks for a statement, or for the end of a transaction that was not committed. */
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

const database = new DatabaseSync(workerData, { readBigInts: true, returnArrays: true })
eraseWhatIsDeleted()
/** By their texts, of which the app has a few dozen. */
const statements = new Map<string, Prepared>()
/** Whose tables SQLite is naming. It names them again when a change of the schema makes it prepare one again. */
let current: Pick<Prepared, 'reads' | 'writes'>

const changesRows = new Set([sqlite.SQLITE_INSERT, sqlite.SQLITE_UPDATE, sqlite.SQLITE_DELETE])
database.setAuthorizer((action, table) => {
  if (action === sqlite.SQLITE_ATTACH) return sqlite.SQLITE_DENY // It could reach any file.
  if (action === sqlite.SQLITE_READ) current.reads.add(String(table))
  if (changesRows.has(action)) current.writes.add(String(table))
  return sqlite.SQLITE_OK
})

parentPort?.on('message', (request: Request) => parentPort?.postMessage(answer(request)))
// For the next start. Node would do so at the thread's end, but the host cuts it off.
flushCompileCache()

/** SQLite would only mark it as free, and the address of a subscription would outlast the sign-out. */
function eraseWhatIsDeleted(): void {
  try {
    database.exec('PRAGMA secure_delete = ON; PRAGMA auto_vacuum = FULL')
    const [isVacuumed] = database.prepare('PRAGMA auto_vacuum').get() as unknown as SqlRow
    // The file is from a time when nothing was erased.
    if (!isVacuumed) database.exec('VACUUM')
  } catch {
    // On a full disk, the next start tries again. A damaged file fails the first statement too, which tells.
  }
}

/** Gives what came of it, or the error. A failure undoes the whole transaction. */
function answer(request: Request): unknown {
  try {
    return request === 'roll back' ? rollBack() : run(request)
  } catch (error) {
    rollBack()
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
  // Known only now: "*" may have come to mean other columns.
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
