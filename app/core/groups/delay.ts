import { integer, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** How long a proxy took to answer a test. */
export const Delay = record({
  /** Of the proxy. */
  name: string,
  /** What was fetched through it. */
  url: string,
  /** Milliseconds; -1 when the test timed out, less when it failed. */
  value: integer.orNull,
})
export interface Delay extends ValueOf<typeof Delay> {}
