import { toUpdateParams, withoutUpdateParams } from '../core/update-params.ts'
import { credentials } from '../settings/network-props.ts'
import { derive } from '../state/provide.ts'
import { networkSettingProvider, patchClashConfigProvider } from '../state/settings.ts'
import { coreOptionsProvider } from './core-options.ts'

/** The settings that reach the core only with a new configuration. */
export const setupPatchProvider = derive(({ watch }) => {
  const { appendSystemDns, bypassPrivateRoute } = watch(networkSettingProvider)
  const settings = withoutUpdateParams(watch(patchClashConfigProvider))
  return { appendSystemDns, bypassPrivateRoute, settings }
})

/** The settings that the core changes while it runs. */
export const updateParamsProvider = derive(({ watch }) =>
  toUpdateParams(
    watch(patchClashConfigProvider),
    credentials(watch(networkSettingProvider).authentication),
    watch(coreOptionsProvider),
  ),
)
