import { toUpdateParams, withoutUpdateParams } from '../../core/bridge/update-params.ts'
import { credentials, type NetworkProps } from '../../settings/network-props.ts'
import type { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { derive } from '../../state/container/provide.ts'
import { safeModeProvider } from '../../state/global-state.ts'
import { networkSettingProvider, patchClashConfigProvider } from '../../state/settings.ts'
import { authorizedTunEnableProvider } from '../run-time.ts'
import { coreOptionsProvider } from './core-options.ts'

/** The settings that reach the core only with a new configuration. */
export interface SetupPatch extends Pick<NetworkProps, 'appendSystemDns' | 'bypassPrivateRoute'> {
  readonly settings: Partial<PatchClashConfig>
}

export const setupPatchProvider = derive(({ watch }): SetupPatch => {
  const { appendSystemDns, bypassPrivateRoute } = watch(networkSettingProvider)
  const settings = withoutUpdateParams(watch(patchClashConfigProvider))
  return { appendSystemDns, bypassPrivateRoute, settings }
})

/** The settings that the core can change without a new configuration. */
export const updateParamsProvider = derive(({ watch }) =>
  toUpdateParams(
    watch(effectivePatchConfigProvider),
    credentials(watch(networkSettingProvider).authentication),
    watch(coreOptionsProvider),
  ),
)

/** The settings for the core, without those that lack a permission or that the safe mode disables. */
export const effectivePatchConfigProvider = derive(({ watch }): PatchClashConfig => {
  const settings = watch(patchClashConfigProvider)
  const { tun, secret, externalController } = settings
  const isSafe = watch(safeModeProvider)
  const mayTunnel = !isSafe && watch(authorizedTunEnableProvider) === 'authorized'
  return {
    ...settings,
    tun: { ...tun, enable: tun.enable && mayTunnel },
    // Without a secret, any program on this machine could control the core.
    externalController: isSafe || !secret ? 'close' : externalController,
  }
})
