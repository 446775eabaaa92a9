/*
 * Maps scripts to rows of the `scripts` table, with snake-case column names and `lastUpdateTime`
 * kept in seconds, and builds the queries that read them back.
 */
import { seconds } from '../../common/date-time.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { type Query, sql } from '../../database/sql.ts'
import { Table } from '../../database/table.ts'
import { Script } from './script.ts'

export const scriptsTable = new Table<Script>(
  'scripts',
  record({ ...Script.fields, lastUpdateTime: seconds }, { keys: snakeCase }),
)

/** All scripts in the person's order. */
export const queryScripts = (): Query<Script> =>
  scriptsTable.readable(sql`ORDER BY "order" NULLS LAST, id`)

/**
 * Finds no row, rather than failing, for an unknown id.
 */
export const queryScript = (id: bigint): Query<Script> =>
  scriptsTable.readable(sql`WHERE id = ${id}`)
