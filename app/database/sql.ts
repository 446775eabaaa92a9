import type { SqlRow, SqlValue } from '../../device/database.ts'

/** A statement, or a part of one, and the rows of parameters for each of which it runs. */
export interface Sql {
  readonly text: string
  readonly parameters: readonly SqlRow[]
}

/** SQL in which each value stands as a parameter: sql`DELETE FROM rules WHERE id = ${id}`. */
export const sql = (texts: TemplateStringsArray, ...values: SqlValue[]): Sql => ({
  text: texts.join('?'),
  parameters: [values],
})

/** SQL from names and texts of the code itself, never from a value. */
export const rawSql = (text: string): Sql => ({ text, parameters: [[]] })

/** A question to the database, and how its answer is read. */
export interface Query<T> extends Sql {
  readonly read: (rows: Row[]) => T[]
}

/** The values of a row by their columns. */
export type Row = { readonly [column: string]: SqlValue }
