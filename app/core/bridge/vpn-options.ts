import { boolean, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { TunStack } from '../../settings/tun.ts'
import { AccessControlProps } from '../../settings/vpn-props.ts'

/** The VPN service's options for a connection. */
export const VpnOptions = record({
  /** Whether the VPN takes all traffic of the device; otherwise only programs that use the core's port. */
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
