import { dateTime } from '../../common/date-time.ts'
import { integer, oneOf, string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'

/** A part of the configuration that the core keeps in a file of its own, and may download again. */
export const ExternalProvider = record(
  {
    name: string,
    type: oneOf(['proxy', 'rule']),
    /** Of its entries. */
    count: integer,
    /** Null until it was first loaded. */
    updateAt: dateTime.orNull,
  },
  { keys: kebabCase },
)
export interface ExternalProvider extends ValueOf<typeof ExternalProvider> {}
