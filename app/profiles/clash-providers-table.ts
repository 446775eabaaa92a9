import { record } from '../common/record.ts'
import { snakeCase } from '../database/columns.ts'
import { type Query, sql } from '../database/sql.ts'
import { Table } from '../database/table.ts'
import { ClashProvider, ProviderKind } from './clash-provider.ts'

/** The table may also hold proxy providers. The app leaves them alone. */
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
