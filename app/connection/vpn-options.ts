import { privateRanges, subtractRanges } from '../core/address-ranges.ts'
import type { VpnOptions } from '../core/bridge/vpn-options.ts'
import { credentials } from '../settings/network-props.ts'
import { AccessControlProps } from '../settings/vpn-props.ts'
import { derive } from '../state/container/provide.ts'
import { safeModeProvider } from '../state/global-state.ts'
import {
  networkSettingProvider,
  patchClashConfigProvider,
  vpnSettingProvider,
} from '../state/settings.ts'

/** What a connection that is started now works with. */
export const vpnOptionsProvider = derive(({ watch }): VpnOptions => {
  const { enable, systemProxy, accessControlProps, ...vpn } = watch(vpnSettingProvider)
  const { bypassDomain, bypassPrivateRoute, authentication } = watch(networkSettingProvider)
  const { mixedPort, tun } = watch(patchClashConfigProvider)
  const isSafe = watch(safeModeProvider)
  return {
    ...vpn,
    enable: enable && !isSafe,
    port: mixedPort,
    accessControlProps: effective(accessControlProps),
    // The system has no way to give a password to its proxy.
    systemProxy: systemProxy && !isSafe && credentials(authentication).length === 0,
    bypassDomain,
    stack: tun.stack,
    routeAddress: bypassPrivateRoute ? withoutPrivate(tun.routeAddress) : tun.routeAddress,
    mtu: tun.mtu,
    congestionController: tun.congestionController,
  }
})

/** What the VPN makes of the settings: while this stays the same, it has no reason to start again. */
function effective(props: AccessControlProps): AccessControlProps {
  const { enable, mode, acceptList, rejectList } = props
  if (!enable) return AccessControlProps.defaults
  const list = mode === 'acceptSelected' ? { acceptList } : { rejectList }
  return { ...AccessControlProps.defaults, enable, mode, ...list }
}

/** No ranges stand for all addresses. */
const withoutPrivate = (ranges: readonly string[]): string[] =>
  subtractRanges(ranges.length > 0 ? ranges : ['0.0.0.0/0', '::/0'], privateRanges)
