import { listOf, string, type ValueOf } from '../common/records/kind.ts'
import { kebabCase, record, unknownKeys } from '../common/records/record.ts'

/** The core's "sniffer" section: in which connections it detects the host name. Null leaves a key out. */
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
