import { boolean, integer, listOf, oneOf, string, type ValueOf } from '../common/records/kind.ts'
import { kebabCase, record, unknownKeys } from '../common/records/record.ts'

export const TunStack = oneOf(['gvisor', 'system', 'mixed', 'mips'])
export type TunStack = ValueOf<typeof TunStack>

/** The network device through which the core takes over the traffic of all apps. */
export const Tun = record(
  {
    enable: boolean.or(false),
    stack: TunStack.or('mixed'),
    mtu: integer.or(9000),
    congestionController: string.or('cubic'),
    /** What goes through it; everything when there is none. */
    routeAddress: listOf(string).or([]),
    others: unknownKeys,
  },
  { keys: kebabCase },
)
export interface Tun extends ValueOf<typeof Tun> {}
