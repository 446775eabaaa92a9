/*
 * Keeps each setting of the Config document in a holder of its own and joins them into one value
 * for readers. Stored settings enter as overrides for a container; later changes go to the single
 * holders, and configProvider is computed again from them. The parts table ties document keys to
 * holders, and both directions go through it.
 */
import { Config } from '../settings/config.ts'
import { type Override, override } from './container/container.ts'
import type { Held } from './container/notifier.ts'
import { derive, hold } from './container/provide.ts'
import type { NotifierProvider, Provider } from './container/provider.ts'

/** The whole settings document, made of the providers below. */
export const configProvider = derive(({ watch }) => {
  // The table is declared further down, which works because this runs only when the value is
  // computed, after the module has loaded.
  const values = entriesOfParts().map(([name, provider]) => [name, watch(provider)])
  return Object.fromEntries(values) as Config
})

/** Initialises the providers below with the stored settings. */
export const buildConfigOverrides = (config: Config): Override[] =>
  entriesOfParts().map(([name, provider]) => override(provider, config[name]))

const { defaults } = Config
export const currentProfileIdProvider = hold(defaults.currentProfileId)
export const hotKeyActionsProvider = hold(defaults.hotKeyActions)
export const appSettingProvider = hold(defaults.appSettingProps)
export const davSettingProvider = hold(defaults.davProps)
export const networkSettingProvider = hold(defaults.networkProps)
export const vpnSettingProvider = hold(defaults.vpnProps)
export const themeSettingProvider = hold(defaults.themeProps)
export const proxiesStyleSettingProvider = hold(defaults.proxiesStyleProps)
export const windowSettingProvider = hold(defaults.windowProps)
export const patchClashConfigProvider = hold(defaults.patchClashConfig)
export const excludeSSIDsProvider = hold(defaults.excludeSSIDs)

/**
 * The mapped type demands a holder of the matching type for each key of Config, so a forgotten key
 * fails to compile.
 */
const parts: { readonly [Name in keyof Config]: NotifierProvider<Held<Config[Name]>> } = {
  currentProfileId: currentProfileIdProvider,
  hotKeyActions: hotKeyActionsProvider,
  appSettingProps: appSettingProvider,
  davProps: davSettingProvider,
  networkProps: networkSettingProvider,
  vpnProps: vpnSettingProvider,
  themeProps: themeSettingProvider,
  proxiesStyleProps: proxiesStyleSettingProvider,
  windowProps: windowSettingProvider,
  patchClashConfig: patchClashConfigProvider,
  excludeSSIDs: excludeSSIDsProvider,
}

/**
 * Object.entries types the keys as plain strings, hence the cast.
 */
const entriesOfParts = () => Object.entries(parts) as [keyof Config, Provider<unknown>][]
