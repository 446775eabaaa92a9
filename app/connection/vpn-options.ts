import { sameContent } from '../common/records/same-content.ts'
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
import { runningVpnOptionsProvider } from './run-time.ts'

/** The options for starting a connection, from the current settings. */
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
    // System proxy settings can't contain a password.
    systemProxy: systemProxy && !isSafe && credentials(authentication).length === 0,
    bypassDomain,
    stack: tun.stack,
    routeAddress: bypassPrivateRoute ? withoutPrivate(tun.routeAddress) : tun.routeAddress,
    mtu: tun.mtu,
    congestionController: tun.congestionController,
  }
})

/** Whether the running connection was started with other options than the current ones. */
export const isVpnOutdatedProvider = derive(({ watch }) => {
  const running = watch(runningVpnOptionsProvider)
  return running !== null && !sameContent(running, watch(vpnOptionsProvider))
})

/** The part of the settings that takes effect, so that other changes don't require a restart. */
function effective(props: AccessControlProps): AccessControlProps {
  const { enable, mode, acceptList, rejectList } = props
  if (!enable) return AccessControlProps.defaults
  const list = mode === 'acceptSelected' ? { acceptList } : { rejectList }
  return { ...AccessControlProps.defaults, enable, mode, ...list }
}

/** Removes private addresses from the ranges. An empty list means all addresses. */
const withoutPrivate = (ranges: readonly string[]): string[] =>
  subtractRanges(ranges.length > 0 ? ranges : ['0.0.0.0/0', '::/0'], privateRanges)
