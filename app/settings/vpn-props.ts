import { boolean, listOf, oneOf, string, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'

/** Whether only the chosen apps go through the VPN, or all but them. */
export const AccessControlMode = oneOf(['acceptSelected', 'rejectSelected'])
export type AccessControlMode = ValueOf<typeof AccessControlMode>

export const AccessSortType = oneOf(['none', 'name', 'time'])
export type AccessSortType = ValueOf<typeof AccessSortType>

/** Which apps go through the VPN. Each mode keeps its own list of package names. */
export const AccessControlProps = record({
  enable: boolean.or(false),
  mode: AccessControlMode.or('rejectSelected'),
  acceptList: listOf(string).or([]),
  rejectList: listOf(string).or([]),
  sort: AccessSortType.or('none'),
  isFilterSystemApp: boolean.or(true),
  isFilterNonInternetApp: boolean.or(true),
})
export interface AccessControlProps extends ValueOf<typeof AccessControlProps> {}

/** The package names of the current mode. */
export const currentList = ({ mode, acceptList, rejectList }: AccessControlProps) =>
  mode === 'acceptSelected' ? acceptList : rejectList

export const VpnProps = record({
  /** Whether the traffic of the whole device goes through the VPN. */
  enable: boolean.or(true),
  /** Whether the VPN also announces the core's port as HTTP proxy. */
  systemProxy: boolean.or(true),
  ipv6: boolean.or(false),
  allowBypass: boolean.or(true),
  dnsHijacking: boolean.or(false),
  accessControlProps: AccessControlProps.or(AccessControlProps.defaults),
})
export interface VpnProps extends ValueOf<typeof VpnProps> {}
