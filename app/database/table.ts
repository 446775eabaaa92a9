import { logFailure } from '../common/log/log.ts'
import type { Kind } from '../common/records/kind.ts'
import type { Connection } from './connection.ts'
import type { TableName } from './schema.ts'
import type { Query, Row, Sql } from './sql.ts'

/**
 * Reads and writes the rows of a table as records. `row` describes how their fields are stored in columns:
 *
 *     const row = record({ ...Script.fields, lastUpdateTime: seconds }, { keys: snakeCase })
 *     export const scriptsTable = new Table('scripts', row)
 *
 *     const [script] = await database.get(scriptsTable.readable(sql`WHERE id = ${id}`))
 *     await scriptsTable.put(database, [{ ...script, label: 'Mine' }])
 */
export class Table<T> {
  readonly #name: TableName
  readonly #row: Kind<T>
  readonly #key: readonly string[]

  /** `key` lists the columns of the primary key. */
  constructor(name: TableName, row: Kind<T>, key: readonly string[] = ['id']) {
    this.#name = name
    this.#row = row
    this.#key = key
  }

  /** Selects records by the end of a statement, such as "WHERE …". A damaged row makes the query fail. */
  select(end: Sql): Query<T> {
    return this.#query(end, (rows) => rows.map(this.#row.fromJson))
  }

  /** Selects records by the end of a statement, such as "WHERE …". Damaged rows are logged and left out. */
  readable(end: Sql): Query<T> {
    return this.#query(end, (rows) =>
      rows.flatMap((row) => {
        try {
          return [this.#row.fromJson(row)]
        } catch (error) {
          logFailure(`Skipped unreadable ${this.#name} row`, error)
          return []
        }
      }),
    )
  }

  /** Inserts or updates the records. An update keeps the row, and with it the rows that refer to it. */
  async put(connection: Connection, records: readonly T[]): Promise<void> {
    const rows = records.map((record) => this.#row.toJson(record) as Row)
    if (!rows[0]) return
    const columns = Object.keys(rows[0])
    const values = columns.filter((column) => !this.#key.includes(column))
    const changes = values.map((column) => `"${column}" = excluded."${column}"`).join()
    await connection.run({
      text: `INSERT INTO ${this.#name} (${columns.map((column) => `"${column}"`).join()})
        VALUES (${columns.map(() => '?').join()})
        ON CONFLICT (${this.#key.join()}) DO ${changes ? `UPDATE SET ${changes}` : 'NOTHING'}`,
      parameters: rows.map((row) => Object.values(row)),
    })
  }

  #query({ text, parameters }: Sql, read: Query<T>['read']): Query<T> {
    return { text: `SELECT * FROM ${this.#name} ${text}`, parameters, read }
  }
}
