/*
 * Maps proxy groups to rows and back, and renames proxy providers inside those rows. A few fields
 * have columns of their own, and the remaining options share one JSON column. Reading merges the
 * two, with the columns taking precedence, and writing separates them again. `renameUse` goes
 * around this mapping and edits only the affected columns, so that options unknown to `ProxyGroup`
 * survive.
 */
import { inListOrder } from '../../common/ids/indexing.ts'
import {
  entriesOf,
  isObject,
  type JsonObject,
  objectOf,
  stringifyJson,
} from '../../common/records/json.ts'
import { anyObject } from '../../common/records/kind.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { decodeSalvaging } from '../../common/records/salvage.ts'
import { ProxyGroup } from '../../core/custom/proxy-group.ts'
import { restoredJsonText, stringList } from '../../database/columns.ts'
import type { Connection } from '../../database/connection.ts'
import { type Query, type Row, sql } from '../../database/sql.ts'
import { Table } from '../../database/table.ts'

/** The fields with a column of their own. All other options are in the column "definition". */
const { profileId, id, name, type, proxies, use, order } = ProxyGroup.fields
/**
 * This record decides both what is left out of `definition` on writing and what overrides it on
 * reading. A field added here also needs a column in the table.
 */
const ownColumns = record({ profileId, id, name, type, proxies, use, order })

const optionsLabel = 'proxy group options'
/**
 * Text that cannot be read as an object becomes an empty object, so the group still loads with its
 * columns.
 */
const options = restoredJsonText(optionsLabel, anyObject, {})

export const proxyGroupsTable = new Table(
  'proxy_groups',
  record(
    {
      ...ownColumns.fields,
      proxies: stringList.orNull,
      use: stringList.orNull,
      definition: options,
    },
    { keys: snakeCase },
  ).through<ProxyGroup>(
    ({ definition, ...columns }) => {
      // `ProxyGroup.fromJson` expects one JSON object, so the columns are turned back into JSON
      // first. They are spread last and therefore win: a definition with the name 5 cannot replace
      // the name B from the column.
      const own = ownColumns.toJson(columns)
      return decodeSalvaging(optionsLabel, definition, (json) =>
        ProxyGroup.fromJson({ ...(json as JsonObject), ...own }),
      )
    },
    (group) => {
      // Null means that an option is not set, so it is omitted. Fields with a column are omitted
      // as well, which keeps each value in one place.
      const isOption = ([key, value]: [string, unknown]) =>
        value !== null && !(key in ownColumns.fields)
      return {
        ...group,
        definition: objectOf(entriesOf(ProxyGroup.toJson(group)).filter(isOption)),
      }
    },
  ),
)

/** A profile's groups in the person's order. */
export const queryProxyGroups = (profileId: bigint): Query<ProxyGroup> =>
  proxyGroupsTable.select(sql`WHERE profile_id = ${profileId} ORDER BY "order" NULLS LAST`)

/** Renames a proxy provider in the groups of some profiles, without changing anything else in their rows. */
export async function renameUse(
  transaction: Connection,
  profileIds: readonly bigint[],
  newName: string,
  oldName: string,
): Promise<void> {
  const rename = (name: string) => (name === oldName ? newName : name)
  // The ids travel as one JSON array, so a single parameter serves any number of profiles. Rows
  // without `use` are excluded because `providerUse` requires a list there.
  const rows = await transaction.rows(sql`
    SELECT id, use, definition FROM proxy_groups
    WHERE profile_id IN (SELECT value FROM json_each(${stringifyJson(profileIds)})) AND use IS NOT NULL`)
  const users = rows.map(providerUse.fromJson).filter(({ use }) => use.includes(oldName))
  const changes = users.map(({ id, use, definition }) => {
    const positions = definition?.['use-position']
    const renamed = isObject(positions) && {
      ...definition,
      'use-position': objectOf(entriesOf(positions).map(([name, place]) => [rename(name), place])),
    }
    // Without positions there is nothing to rename in the options. Null then makes `coalesce` in
    // the statement below keep the stored text, even if that text is damaged.
    return { use: use.map(rename), definition: renamed || null, id }
  })
  await transaction.run({
    text: 'UPDATE proxy_groups SET use = ?, definition = coalesce(?, definition) WHERE id = ?',
    parameters: changes.map((change) => Object.values(providerUse.toJson(change) as Row)),
  })
}

/** The columns that refer to proxy providers, in the order of the UPDATE statement's parameters. */
const providerUse = record({ use: stringList, definition: options.orNull, id })

/** Stores groups in the order of the list. */
export const putAllProxyGroups = (
  connection: Connection,
  groups: readonly ProxyGroup[],
): Promise<void> => proxyGroupsTable.put(connection, inListOrder(groups))
