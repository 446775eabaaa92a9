import {
  type Outcome,
  packRows,
  type SqlDatabase,
  type SqlValue,
  unpackRows,
} from '../../device/database.ts'
import type { Query, Row, Sql } from './sql.ts'

/** Runs statements, each on its own or within a transaction. */
export abstract class Connection {
  abstract answer(statement: Sql): Promise<Outcome>

  /** Returns how many rows were inserted, updated and deleted, not counting cascaded deletions. */
  async run(statement: Sql): Promise<number> {
    return (await this.answer(statement)).changes
  }

  async rows(statement: Sql): Promise<Row[]> {
    return rowsOf(await this.answer(statement))
  }

  async get<T>(query: Query<T>): Promise<T[]> {
    return query.read(await this.rows(query))
  }
}

export function rowsOf({ columns, rows }: Outcome): Row[] {
  return unpackRows(rows).map((values) => {
    const row: { [column: string]: SqlValue } = {}
    for (let index = 0; index < columns.length; index++) {
      row[columns[index] as string] = values[index] as SqlValue
    }
    return row
  })
}

/** Runs statements without migrating the file first, within a transaction if one is given. */
export class FileConnection extends Connection {
  /** The tables that were changed. */
  readonly writes = new Set<string>()
  readonly #file: SqlDatabase
  readonly #transaction: number | undefined

  constructor(file: SqlDatabase, transaction?: number) {
    super()
    this.#file = file
    this.#transaction = transaction
  }

  override async answer({ text, parameters }: Sql): Promise<Outcome> {
    const outcome = await this.#file.run(text, packRows(parameters), this.#transaction)
    for (const table of outcome.writes) this.writes.add(table)
    return outcome
  }
}
