/*
 * Derives the theme from the brightness, the colour scheme, the chosen font and the languages.
 * Each input is watched, so a change in any of them computes the theme anew.
 */
import { elevated } from '../../kit/color/dark-surfaces.ts'
import { appFontFamilyFallback } from '../../kit/theme/fonts.ts'
import { type ThemeData, themeData } from '../../kit/theme/theme-data.ts'
import { derive } from '../state/container/provide.ts'
import { appSettingProvider, themeSettingProvider } from '../state/settings.ts'
import { currentBrightnessProvider, genColorSchemeProvider } from '../state/view/theme.ts'
import { languageTag, resolveLocale } from '../texts/locales.ts'
import { systemLocalesProvider } from './managers/page-facts.ts'

/** The current theme, from the person's settings and the system's. */
export const appThemeProvider = derive(({ watch }): ThemeData => {
  const brightness = watch(currentBrightnessProvider)
  const colorScheme = watch(genColorSchemeProvider(brightness))
  // The setting stores null for no chosen font, while the theme takes undefined.
  const fontFamily = watch(themeSettingProvider).fontFamily ?? undefined
  const { locale } = watch(appSettingProvider)
  // The app's chosen language goes before the system's in the font fallback; without a choice,
  // only the system's languages count.
  const chosen = locale === null ? [] : [languageTag(resolveLocale(locale, []))]
  // The elevated scheme is added in dark mode only; in light mode the key is absent.
  return themeData(colorScheme, {
    fontFamily,
    fontFamilyFallback: appFontFamilyFallback(fontFamily, [
      ...chosen,
      ...watch(systemLocalesProvider),
    ]),
    ...(brightness === 'dark' && { elevatedColorScheme: elevated(colorScheme) }),
  })
})
