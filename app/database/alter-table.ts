import type { Connection } from './connection.ts'
import { createTable, type TableName } from './schema.ts'
import { rawSql, sql } from './sql.ts'

export async function addColumnIfMissing(
  file: Connection,
  table: TableName,
  column: string,
  type: 'TEXT' | 'INTEGER',
): Promise<void> {
  if ((await columnsOf(file, table)).has(column)) return
  await file.run(rawSql(`ALTER TABLE ${table} ADD COLUMN "${column}" ${type}`))
}

/**
 * Rebuilds a table with the present schema, and copies its rows. A column gets its expression, else the value of the
 * old column with its name, else its default.
 */
export async function rebuild(
  file: Connection,
  table: TableName,
  expressions: Readonly<Record<string, string>> = {},
): Promise<void> {
  const companions = await file.rows(
    sql`SELECT sql FROM sqlite_schema WHERE tbl_name = ${table} AND type <> 'table' AND sql IS NOT NULL`,
  )
  const copy = `new_${table}`
  await createTable(file, table, copy)
  const oldColumns = await columnsOf(file, table)
  const columns = [...(await columnsOf(file, copy))].filter(
    (column) => column in expressions || oldColumns.has(column),
  )
  const names = columns.map((column) => `"${column}"`).join()
  const values = columns.map((column) => expressions[column] ?? `"${column}"`).join()
  await file.run(rawSql(`INSERT INTO ${copy} (${names}) SELECT ${values} FROM ${table}`))
  await file.run(rawSql(`DROP TABLE ${table}`))
  await file.run(rawSql(`ALTER TABLE ${copy} RENAME TO ${table}`))
  for (const { sql } of companions) await file.run(rawSql(String(sql)))
}

export const exists = async (file: Connection, table: string): Promise<boolean> =>
  (await columnsOf(file, table)).size > 0

/** The names of a table's columns; none if the table doesn't exist. */
export async function columnsOf(file: Connection, table: string): Promise<Set<string>> {
  const rows = await file.rows(sql`SELECT name FROM pragma_table_info(${table})`)
  return new Set(rows.map((row) => String(row.name)))
}
