import { seconds } from '../../common/date-time.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { flag, stringMap } from '../../database/columns.ts'
import { type Query, sql } from '../../database/sql.ts'
import { Table } from '../../database/table.ts'
import { MitmModule } from './mitm-module.ts'

export const mitmModulesTable = new Table<MitmModule>(
  'mitm_modules',
  record(
    {
      ...MitmModule.fields,
      enabled: flag,
      arguments: stringMap,
      resources: stringMap,
      lastUpdateTime: seconds,
    },
    { keys: snakeCase },
  ),
)

/** All modules in the person's order. */
export const queryMitmModules = (): Query<MitmModule> =>
  mitmModulesTable.readable(sql`ORDER BY "order" NULLS LAST, id`)
