import type { Config } from '../../settings/config.ts'
import type { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { ThemeProps } from '../../settings/theme-props.ts'

/** Each step changes older settings once. They are numbered from 1, so only add new ones at the end. */
const steps: readonly ((config: Config) => Config)[] = [
  resetThemeColors,
  keepGlassLook,
  followSystemColors,
  turnOffSidebarBlur,
  enableGeoUpdates,
  measureUnifiedDelay,
]

export const lastUpgradeStep = steps.length

/** Applies all steps after the last one applied. */
export const upgradeSettings = (config: Config, lastApplied: number): Config =>
  steps.slice(Math.max(lastApplied, 0)).reduce((settings, step) => step(settings), config)

function resetThemeColors(config: Config): Config {
  const { primaryColors } = ThemeProps.defaults
  return withTheme(config, {
    primaryColor: primaryColors[0] ?? null,
    primaryColors,
    colorStyle: 'vivid',
  })
}

/** Keeps the best quality, which was called "standard". That is the name of the middle one now. */
function keepGlassLook(config: Config): Config {
  return config.themeProps.liquidGlass === 'standard'
    ? withTheme(config, { liquidGlass: 'ultra' })
    : config
}

/** Replaces former system colours by the present ones. */
function followSystemColors(config: Config): Config {
  const { primaryColor, primaryColors } = config.themeProps
  const present = (color: number) => presentColors.get(color) ?? color
  return withTheme(config, {
    primaryColor: primaryColor === null ? null : present(primaryColor),
    primaryColors: [...new Set(primaryColors.map(present))],
  })
}

const presentColors = new Map([
  [0xffaf52de, 0xffcb30e0],
  [0xffff3b30, 0xffff383c],
  [0xffff9500, 0xffff8d28],
])

function turnOffSidebarBlur(config: Config): Config {
  return withTheme(config, { sidebarBlur: false })
}

function enableGeoUpdates(config: Config): Config {
  return withCore(config, { geoAutoUpdate: true })
}

function measureUnifiedDelay(config: Config): Config {
  const { generalOverrideKeys } = config.patchClashConfig
  return withCore(config, {
    unifiedDelay: true,
    generalOverrideKeys: new Set([...generalOverrideKeys, 'unifiedDelay']),
  })
}

const withTheme = (config: Config, change: Partial<ThemeProps>): Config => ({
  ...config,
  themeProps: { ...config.themeProps, ...change },
})

const withCore = (config: Config, change: Partial<PatchClashConfig>): Config => ({
  ...config,
  patchClashConfig: { ...config.patchClashConfig, ...change },
})
