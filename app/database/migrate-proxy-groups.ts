/*
 * Turns the option columns of old proxy_groups rows into one JSON object per row. The rows are
 * read before the table is rebuilt, since the current table has no such columns, and each object
 * is then written back by the id of its group. A list of options decides which columns are moved,
 * how their values are read and what their keys are.
 */
import type { SqlValue } from '../../device/database.ts'
import { stringifyJson } from '../common/records/json.ts'
import { columnsOf, rebuild } from './alter-table.ts'
import type { Connection } from './connection.ts'
import { type Row, sql } from './sql.ts'

/** Moves the options of groups, which had a column each, into the column "definition". */
export async function moveGroupOptionsToDefinition(file: Connection): Promise<void> {
  const columns = await columnsOf(file, 'proxy_groups')
  if (columns.has('definition')) return
  const groups = await file.rows(sql`SELECT * FROM proxy_groups`)
  await rebuild(file, 'proxy_groups')
  await file.run({
    text: 'UPDATE proxy_groups SET definition = ? WHERE id = ?',
    parameters: groups.map((group) => [definitionOf(group), group.id ?? null]),
  })
}

function definitionOf(group: Row): string {
  const options = groupOptions.map(({ column, key, read }) => [key, read(group[column] ?? null)])
  // A NULL column leaves no key, so a group without options gets {}.
  return stringifyJson(Object.fromEntries(options.filter(([, value]) => value !== null)))
}

const asItIs = (value: SqlValue) => value
/**
 * 0 becomes false and stays in the object, while 2 becomes true. NULL stays null and is dropped.
 */
const asFlag = (value: SqlValue) => (typeof value === 'bigint' ? value !== 0n : null)

/** In the order in which the core's configuration has them. */
const groupOptions = [
  ...[
    'url',
    'interval',
    'timeout',
    'max_failed_times',
    'filter',
    'exclude_filter',
    'exclude_type',
    'expected_status',
    'tolerance',
    'strategy',
    'hash_key',
    'default_selected',
    'empty_fallback',
    'icon',
  ].map((column) => ({ column, read: asItIs })),
  ...[
    'lazy',
    'disable_u_d_p',
    'include_all',
    'include_all_proxies',
    'include_all_providers',
    'hidden',
  ].map((column) => ({ column, read: asFlag })),
].map((option) => ({
  ...option,
  key: option.column.replace('u_d_p', 'udp').replaceAll('_', '-'),
}))
