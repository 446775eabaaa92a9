import { dateTime } from '../../common/date-time.ts'
import { integer, oneOf, string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'

/** A provider of proxies or rules, which the core stores in a file and may download again. */
export const ExternalProvider = record(
  {
    name: string,
    type: oneOf(['proxy', 'rule']),
    /** The number of entries. */
    count: integer,
    /** Null until it was first loaded. */
    updateAt: dateTime.orNull,
  },
  { keys: kebabCase },
)
export interface ExternalProvider extends ValueOf<typeof ExternalProvider> {}
