import { oneOf, type ValueOf } from '../common/kind.ts'

/** How a group comes to its selected member. The configuration names the types otherwise than the core's reports. */
export const GroupType = oneOf({
  Selector: 'select',
  URLTest: 'url-test',
  Fallback: 'fallback',
  LoadBalance: 'load-balance',
  Relay: 'relay',
})
export type GroupType = ValueOf<typeof GroupType>
