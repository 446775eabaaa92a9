import { listOf, string, type ValueOf } from '../common/records/kind.ts'
import { kebabCase, record, unknownKeys } from '../common/records/record.ts'

/** Where the core looks into a connection for the name of its host. What is null is left to the core. */
export const Sniffer = record(
  {
    forceDomain: listOf(string).orNull,
    skipDomain: listOf(string).orNull,
    skipSrcAddress: listOf(string).orNull,
    skipDstAddress: listOf(string).orNull,
    others: unknownKeys,
  },
  { keys: kebabCase },
)
export interface Sniffer extends ValueOf<typeof Sniffer> {}
