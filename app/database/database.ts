import type { Outcome, SqlDatabase } from '../../device/database.ts'
import { NewerDataException } from '../common/exceptions.ts'
import { ResolveOnce } from '../common/tasks/resolve-once.ts'
import { Connection, FileConnection, rowsOf } from './connection.ts'
import { migrate } from './migrations.ts'
import { schemaVersion } from './schema.ts'
import { type Query, type Sql, sql } from './sql.ts'

/**
 * The app's database. The first statement opens and migrates the file.
 *
 * A table's operations take the database or an open transaction as their first argument. Within a transaction, use only
 * that one: any other statement would wait for its end, which is a deadlock.
 */
export class Database extends Connection {
  readonly #file: SqlDatabase
  readonly #opened: ResolveOnce<void>
  readonly #followers = new Set<Follower>()

  constructor(file: SqlDatabase) {
    super()
    this.#file = file
    this.#opened = new ResolveOnce(() => this.#open())
  }

  /** Runs the work in a transaction, which is rolled back if the work throws. */
  async transaction<T>(work: (transaction: Connection) => Promise<T>): Promise<T> {
    await this.#opened.value
    return this.#transaction(work)
  }

  /** Runs the query now, and again after each change of a table that it reads. */
  watch<T>(query: Query<T>): Watch<T[]> {
    return (tell, fail) => {
      const isFollowed = () => this.#followers.has(follower)
      const follower: Follower = {
        isReading: false,
        read: () =>
          this.#read(query, follower).then(
            (answer) => isFollowed() && tell(answer),
            (error: unknown) => isFollowed() && fail(error),
          ),
      }
      this.#followers.add(follower)
      void follower.read()
      return () => this.#followers.delete(follower)
    }
  }

  override async answer(statement: Sql): Promise<Outcome> {
    await this.#opened.value
    const outcome = await new FileConnection(this.#file).answer(statement)
    this.#tellChange(outcome.writes)
    return outcome
  }

  async #open(): Promise<void> {
    const file = new FileConnection(this.#file)
    const [stored] = await file.rows(sql`PRAGMA user_version`)
    const version = Number(stored?.user_version)
    if (version > schemaVersion) {
      throw new NewerDataException(`Database version ${version} is newer than ${schemaVersion}.`)
    }
    if (version < schemaVersion) {
      // With foreign keys on, rebuilding a table would cascade deletions to the rows that refer to it.
      await file.run(sql`PRAGMA foreign_keys = OFF`)
      await this.#transaction((transaction) => migrate(transaction, version))
    }
    await file.run(sql`PRAGMA foreign_keys = ON`)
  }

  async #transaction<T>(work: (transaction: Connection) => Promise<T>): Promise<T> {
    const end = new AbortController()
    try {
      const begun = Promise.withResolvers<number>()
      this.#file.transaction(begun.resolve, end.signal).catch(begun.reject)
      const number = await begun.promise
      const transaction = new FileConnection(this.#file, number)
      const result = await work(transaction)
      await this.#file.commit(number)
      this.#tellChange([...transaction.writes])
      return result
    } finally {
      end.abort()
    }
  }

  #tellChange(tables: readonly string[]): void {
    for (const follower of this.#followers) {
      // Statements run in order, so an answer that is still pending already includes the change.
      if (follower.isReading) continue
      const { reads } = follower
      if (tables.some((table) => !reads || reads.includes(table))) void follower.read()
    }
  }

  async #read<T>(query: Query<T>, follower: Follower): Promise<T[]> {
    follower.isReading = true
    try {
      const outcome = await this.answer(query)
      follower.reads = outcome.reads
      return query.read(rowsOf(outcome))
    } finally {
      follower.isReading = false
    }
  }
}

/** Reports each answer and each failure, until the returned function is called. */
export type Watch<T> = (tell: (answer: T) => void, fail: (error: unknown) => void) => () => void

interface Follower {
  /** The tables that the query reads; undefined before its first answer. */
  reads?: readonly string[]
  isReading: boolean
  read(): Promise<unknown>
}
