import type { CoreCall } from '../../device/core-protocol.ts'
import type { JsonObject } from '../common/records/json.ts'
import { ChangeProxyParams } from '../core/bridge/method-params.ts'
import { UpdateParams } from '../core/bridge/update-params.ts'
import { isChoosingLineProvider } from '../lines/proxies-action.ts'
import { selectedMapProvider } from '../profiles/current-profile.ts'
import { Notifier } from '../state/container/notifier.ts'
import { derive, provide } from '../state/container/provide.ts'
import { appSettingProvider, currentProfileIdProvider } from '../state/settings.ts'
import { setupPatchProvider, updateParamsProvider } from './setup/setup-patch.ts'
import { isVpnOutdatedProvider } from './vpn-options.ts'

/**
 * The last change for which the core still needs a new configuration; null if there is none. Changed settings are
 * marked automatically. Mark any other change before storing it.
 */
class UnappliedChange extends Notifier<symbol | null> {
  protected override build(): null {
    this.listen(setupSettingsProvider, () => this.mark())
    return null
  }

  mark(): void {
    this.state = Symbol()
  }

  /** Called once the core has the configuration, and open connections have ended. A later change stays marked. */
  settle(change: symbol): void {
    if (this.state === change) this.state = null
  }
}

export const unappliedChangeProvider = provide(UnappliedChange)

/** The stored settings that reach the core only with a new configuration. */
const setupSettingsProvider = derive(({ watch }) => {
  // `bypassPrivateRoute` also belongs to the VPN options, which need no new configuration.
  const { bypassPrivateRoute: _, ...patch } = watch(setupPatchProvider)
  return { profileId: watch(currentProfileIdProvider), patch }
})

/**
 * The calls that the host sends to the core when this page has gone, so that the last changes take effect although the
 * page couldn't send them. A change that requires a new configuration closes the core, since only a page can build one.
 */
export const callsWithoutPageProvider = derive(({ watch }): readonly JsonObject[] => {
  if (watch(unappliedChangeProvider)) return [call('config.close')]
  const endFormer = watch(appSettingProvider).closeConnections
    ? 'connection.closeAll'
    : 'connection.reset'
  return [
    call('config.update', UpdateParams.toJson(watch(updateParamsProvider))),
    ...Array.from(watch(selectedMapProvider), ([groupName, proxyName]) =>
      call('proxy.select', ChangeProxyParams.toJson({ groupName, proxyName })),
    ),
    ...(watch(isChoosingLineProvider) ? [call(endFormer)] : []),
    // The host then opens the port again, with the latest options.
    ...(watch(isVpnOutdatedProvider) ? [call('listener.stop')] : []),
  ]
})

const call = (method: CoreCall['method'], options: JsonObject = {}): JsonObject => ({
  method,
  arguments: options,
})
