/*
 * Gathers the core's parameters, the VPN options and ready-made texts into one value, which is
 * derived again when a watched provider changes. The texts are resolved here, so the receiver gets
 * plain strings in the current language.
 */
import type { SharedState } from '../core/bridge/shared-state.ts'
import { currentProfileProvider, selectedMapProvider } from '../profiles/current-profile.ts'
import { derive } from '../state/container/provide.ts'
import { appSettingProvider } from '../state/settings.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { coreOptionsProvider } from './setup/core-options.ts'
import { vpnOptionsProvider } from './vpn-options.ts'

/** The data that the VPN service needs while the app is closed. */
export const sharedStateProvider = derive(({ watch }): SharedState => {
  const { onlyStatisticsProxy, showNotificationStopAction } = watch(appSettingProvider)
  // This isn't a watched provider, yet a change of language must still produce a new state.
  const texts = currentAppLocalizations.value
  return {
    setupParams: {
      base: null,
      selectedMap: watch(selectedMapProvider),
      options: watch(coreOptionsProvider),
    },
    vpnOptions: watch(vpnOptionsProvider),
    stopTip: texts.stopVpn,
    startTip: texts.startVpn,
    localNetworkTip: texts.localNetworkDeniedTip,
    currentProfileName: watch(currentProfileProvider)?.label ?? '',
    stopText: texts.stop,
    onlyStatisticsProxy,
    showStopAction: showNotificationStopAction,
  }
})
