import type { Outcome, SqlValue } from '../../device/database.ts'
import type { Query, Row, Sql } from './sql.ts'

/** Runs statements: each for itself, or as a part of an open transaction. */
export abstract class Connection {
  protected abstract answer(statement: Sql): Promise<Outcome>

  /** Gives how many rows were inserted, updated and deleted, without those that went with a deleted one. */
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
  return rows.map((values) => {
    const row: { [column: string]: SqlValue } = {}
    for (const [index, column] of columns.entries()) row[column] = values[index] ?? null
    return row
  })
}
