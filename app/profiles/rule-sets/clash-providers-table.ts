import { record, snakeCase } from '../../common/records/record.ts'
import type { Connection } from '../../database/connection.ts'
import { type Query, sql } from '../../database/sql.ts'
import { Table } from '../../database/table.ts'
import { ClashProvider, ProviderKind } from './clash-provider.ts'

/** The table may also contain proxy providers, which the app ignores. */
export const clashProvidersTable = new Table(
  'clash_providers',
  record(
    { ...ClashProvider.fields, kind: ProviderKind },
    { keys: snakeCase },
  ).through<ClashProvider>(
    (row) => {
      const { kind: _, ...provider } = row
      return provider
    },
    (provider) => ({ ...provider, kind: 'rule' }),
  ),
)

/** All rule sets in the person's order. */
export const queryClashProviders = (): Query<ClashProvider> =>
  clashProvidersTable.readable(sql`WHERE kind = 'rule' ORDER BY "order" NULLS LAST, id`)

/** Stores the detected format of a rule set, unless its URL has changed since. */
export const putFindings = (
  connection: Connection,
  { id, url, behavior, format }: ClashProvider,
): Promise<number> =>
  connection.run(sql`
    UPDATE clash_providers SET behavior = ${behavior}, format = ${format}
    WHERE id = ${id} AND url = ${url}`)
