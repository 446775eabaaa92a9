import { seconds } from '../../common/date-time.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { jsonText } from '../../database/columns.ts'
import { type Query, sql } from '../../database/sql.ts'
import { Table } from '../../database/table.ts'
import { IconSet } from './icon-set.ts'

export const iconSetsTable = new Table<IconSet>(
  'icon_sets',
  record(
    {
      ...IconSet.fields,
      icons: jsonText(IconSet.fields.icons),
      lastUpdateTime: seconds.orNull,
    },
    { keys: snakeCase },
  ),
)

/** All icon sets in the person's order. */
export const queryIconSets = (): Query<IconSet> =>
  iconSetsTable.readable(sql`ORDER BY "order" NULLS LAST, id`)
