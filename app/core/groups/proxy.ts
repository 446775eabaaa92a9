import { string, type ValueOf } from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'

/** One proxy of a group, as the core lists it. */
export const Proxy = record(
  {
    name: string,
    /** The core's name of its type; for a group, the name of a `GroupType`. */
    type: string,
    /** The member that a group has selected. */
    now: string.orNull,
    providerName: string.orNull,
  },
  { keys: kebabCase },
)
export interface Proxy extends ValueOf<typeof Proxy> {}

/** The texts that a search compares. */
export const searchFields = ({ name, type }: Proxy): string[] => [name, type]
