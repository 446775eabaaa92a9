import { integer, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** How long a proxy took to answer a test. */
export const Delay = record({
  /** The name of the proxy. */
  name: string,
  /** The test URL that was fetched through the proxy. */
  url: string,
  /** Milliseconds; -1 when the test timed out, less when it failed. */
  value: integer.orNull,
})
export interface Delay extends ValueOf<typeof Delay> {}
