import { boolean, integer, listOf, oneOf, string, type ValueOf } from '../common/records/kind.ts'
import { kebabCase, record, unknownKeys } from '../common/records/record.ts'

export const TunStack = oneOf(['gvisor', 'system', 'mixed', 'mips'])
export type TunStack = ValueOf<typeof TunStack>

/** The core's "tun" section: the virtual network device that captures the traffic of all apps. */
export const Tun = record(
  {
    enable: boolean.or(false),
    stack: TunStack.or('mixed'),
    mtu: integer.or(9000),
    congestionController: string.or('cubic'),
    /** The address ranges that are routed into the tunnel; all when empty. */
    routeAddress: listOf(string).or([]),
    others: unknownKeys,
  },
  { keys: kebabCase },
)
export interface Tun extends ValueOf<typeof Tun> {}
