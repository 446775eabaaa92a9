import type { SqlRow, SqlValue } from '../../device/database.ts'

/** A statement or a part of one, with rows of parameters. It runs once for each row. */
export interface Sql {
  readonly text: string
  readonly parameters: readonly SqlRow[]
}

/** SQL in which each value stands as a parameter: sql`DELETE FROM rules WHERE id = ${id}`. */
export const sql = (texts: TemplateStringsArray, ...values: SqlValue[]): Sql => ({
  text: texts.join('?'),
  parameters: [values],
})

/** SQL text without parameters. Never build it from input. */
export const rawSql = (text: string): Sql => ({ text, parameters: [[]] })

/** A SELECT statement with the reader for its rows. */
export interface Query<T> extends Sql {
  readonly read: (rows: Row[]) => T[]
}

/** The values of a row by their columns. */
export type Row = { readonly [column: string]: SqlValue }
