import type { CoreCall } from '../../device/core-protocol.ts'
import type { JsonObject } from '../common/records/json.ts'
import { sameContent } from '../common/records/same-content.ts'
import { ChangeProxyParams } from '../core/bridge/method-params.ts'
import { UpdateParams } from '../core/bridge/update-params.ts'
import { isChoosingLineProvider } from '../lines/proxies-action.ts'
import { selectedMapProvider } from '../profiles/current-profile.ts'
import { derive, hold } from '../state/container/provide.ts'
import { appSettingProvider } from '../state/settings.ts'
import { runningVpnOptionsProvider } from './run-time.ts'
import { updateParamsProvider } from './setup/setup-patch.ts'
import { vpnOptionsProvider } from './vpn-options.ts'

/**
 * Marks the last change that requires a new configuration of the core. It is set before the change is stored, and reset
 * to null once the core has the configuration and open connections have ended.
 */
export const unappliedChangeProvider = hold<symbol | null>(null)

/**
 * The calls that the host sends to the core when this page has gone, so that the last changes take effect although the
 * page couldn't send them. A change that requires a new configuration closes the core, since only a page can build one.
 */
export const callsWithoutPageProvider = derive(({ watch }): readonly JsonObject[] => {
  if (watch(unappliedChangeProvider)) return [call('config.close')]
  const running = watch(runningVpnOptionsProvider)
  const isOutdated = running !== null && !sameContent(running, watch(vpnOptionsProvider))
  const endFormer = watch(appSettingProvider).closeConnections
    ? 'connection.closeAll'
    : 'connection.reset'
  return [
    call('config.update', UpdateParams.toJson(watch(updateParamsProvider))),
    ...Array.from(watch(selectedMapProvider), ([groupName, proxyName]) =>
      call('proxy.select', ChangeProxyParams.toJson({ groupName, proxyName })),
    ),
    ...(watch(isChoosingLineProvider) ? [call(endFormer)] : []),
    // The host opens the port again.
    ...(isOutdated ? [call('listener.stop')] : []),
  ]
})

const call = (method: CoreCall['method'], options: JsonObject = {}): JsonObject => ({
  method,
  arguments: options,
})
