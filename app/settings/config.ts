import { requirePasswordMask } from '../common/machine/stored-password.ts'
import { isList, isObject, type Json, type JsonObject } from '../common/records/json.ts'
import { bigint, listOf, string, type ValueOf } from '../common/records/kind.ts'
import { record } from '../common/records/record.ts'
import { salvaging } from '../common/records/salvage.ts'
import { AppSettingProps } from './app-setting-props.ts'
import { platformDefaultDashboardWidgets } from './dashboard-widget.ts'
import { DAVProps } from './dav-props.ts'
import { defaultHotKeyActions, HotKeyAction } from './hot-key-action.ts'
import { NetworkProps } from './network-props.ts'
import { PatchClashConfig, upgradeCoreSettings } from './patch-clash-config.ts'
import { ProxiesStyleProps } from './proxies-style-props.ts'
import { documentTheme, ThemeProps } from './theme-props.ts'
import { VpnProps } from './vpn-props.ts'
import { WindowProps } from './window-props.ts'

/** The settings document: all that a person can change outside the database. */
export const Config = salvaging(
  'config',
  record(
    {
      /** The profile in use. */
      currentProfileId: bigint.orNull,
      hotKeyActions: listOf(HotKeyAction).or([]),
      appSettingProps: AppSettingProps.or(AppSettingProps.defaults),
      davProps: DAVProps.orNull,
      networkProps: NetworkProps.or(NetworkProps.defaults),
      vpnProps: VpnProps.or(VpnProps.defaults),
      themeProps: ThemeProps.or(documentTheme),
      proxiesStyleProps: ProxiesStyleProps.or(ProxiesStyleProps.defaults),
      windowProps: WindowProps.or(WindowProps.defaults),
      patchClashConfig: PatchClashConfig.or(PatchClashConfig.defaults),
      /** Names of the Wi-Fi networks in which the app stays disconnected. */
      excludeSSIDs: listOf(string).or([]),
    },
    { names: { windowProps: 'windowGeometry' }, upgrade: upgradeConfig },
  ),
)
export interface Config extends ValueOf<typeof Config> {}

/** Reads the stored settings; the defaults when nothing is stored. */
export function realFromJson(stored: JsonObject | null | undefined): Config {
  return stored ? Config.fromJson(stored) : newConfig
}

const newConfig: Config = {
  ...Config.defaults,
  hotKeyActions: defaultHotKeyActions,
  appSettingProps: {
    ...AppSettingProps.defaults,
    dashboardWidgets: platformDefaultDashboardWidgets,
  },
}

function upgradeConfig(json: JsonObject): JsonObject {
  // Without the mask, every password would read as damaged and be lost at the next save.
  requirePasswordMask()
  return withDnsOverride(withTestUrl(withRouteMode(json)))
}

/** Upgrades the network's route mode to a flag. */
function withRouteMode(json: JsonObject): JsonObject {
  const { networkProps, patchClashConfig } = json
  if (!isObject(networkProps) || !('routeMode' in networkProps)) return json
  if ('bypassPrivateRoute' in networkProps) return json
  const bypassPrivateRoute = networkProps.routeMode === 'bypassPrivate'
  const upgraded = { ...json, networkProps: { ...networkProps, bypassPrivateRoute } }
  if (!bypassPrivateRoute || !isObject(patchClashConfig) || !isObject(patchClashConfig.tun)) {
    return upgraded
  }
  const tun = { ...patchClashConfig.tun, 'route-address': [] }
  return { ...upgraded, patchClashConfig: { ...patchClashConfig, tun } }
}

/** Moves the test URL to the core's settings. */
function withTestUrl(json: JsonObject): JsonObject {
  const url = isObject(json.appSettingProps) ? json.appSettingProps.testUrl : null
  const patchClashConfig = json.patchClashConfig ?? {}
  if (typeof url !== 'string' || url === '') return json
  if (!isObject(patchClashConfig) || 'test-url' in patchClashConfig) return json
  return { ...json, patchClashConfig: { ...patchClashConfig, 'test-url': url } }
}

/** Upgrades the switch for overriding the DNS section to a set of overridden keys. */
function withDnsOverride(json: JsonObject): JsonObject {
  const patchClashConfig = json.patchClashConfig ?? {}
  if (!('overrideDns' in json) || !isObject(patchClashConfig)) return json
  const { 'dns-override-keys': keys = [], ...rest } = upgradeCoreSettings(patchClashConfig)
  if (!isList(keys)) return json
  const kept = json.overrideDns === true ? keys.filter((key) => appDnsKeys.has(key)) : []
  return { ...json, patchClashConfig: { ...rest, 'dns-override-keys': kept } }
}

/** The keys of the DNS section that can be overridden. */
export const appDnsKeys: ReadonlySet<Json> = new Set([
  'listen',
  'ipv6',
  'prefer-h3',
  'enhanced-mode',
  'fake-ip-filter',
  'fake-ip-filter-mode',
  'default-nameserver',
  'nameserver',
  'fallback',
  'proxy-server-nameserver',
  'direct-nameserver',
])
