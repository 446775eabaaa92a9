import {
  type Brightness,
  type ColorScheme,
  seededColorScheme,
} from '../../../kit/color/color-scheme.ts'
import type { Color } from '../../../kit/color/color-utils.ts'
import { toPureBlack } from '../../../kit/color/dark-surfaces.ts'
import { derive, family, hold } from '../container/provide.ts'
import { themeSettingProvider } from '../settings.ts'

export const systemBrightnessProvider = hold<Brightness>('light')

/** Light or dark, by the person's choice or else by the system. */
export const currentBrightnessProvider = derive(({ watch }) => {
  const { themeMode } = watch(themeSettingProvider)
  return themeMode === 'system' ? watch(systemBrightnessProvider) : themeMode
})

/** The colours of the system; a seed is null where it has none for that brightness. */
export interface DynamicColor {
  readonly accentColor: Color
  readonly darkSeed: Color | null
  readonly lightSeed: Color | null
}

export const dynamicColorProvider = hold<DynamicColor>({
  accentColor: 0xfff47735,
  darkSeed: null,
  lightSeed: null,
})

/** The colours of the app, light or dark. */
export const genColorSchemeProvider = family((brightness: Brightness) =>
  derive(({ watch }): ColorScheme => {
    const { primaryColor, colorStyle, pureBlack } = watch(themeSettingProvider)
    const system = watch(dynamicColorProvider)
    const systemSeed = brightness === 'dark' ? system.darkSeed : system.lightSeed
    const seed = primaryColor ?? systemSeed ?? system.accentColor
    return toPureBlack(seededColorScheme(brightness, seed, colorStyle), pureBlack)
  }),
)
