import { boolean, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { TunStack } from '../../settings/tun.ts'
import { AccessControlProps } from '../../settings/vpn-props.ts'

/** What the VPN service starts a connection with. */
export const VpnOptions = record({
  /** Whether all traffic of the device goes through it; otherwise only what uses the core's port. */
  enable: boolean,
  port: integer,
  ipv6: boolean,
  dnsHijacking: boolean,
  accessControlProps: AccessControlProps,
  allowBypass: boolean,
  systemProxy: boolean,
  bypassDomain: listOf(string),
  stack: TunStack,
  routeAddress: listOf(string),
  mtu: integer,
  congestionController: string,
})
export interface VpnOptions extends ValueOf<typeof VpnOptions> {}
