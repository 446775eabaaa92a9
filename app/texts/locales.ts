/** The supported languages, as the settings store them, in the order of the language picker. */
export const supportedLocales = ['en', 'es', 'fr', 'ja', 'ko', 'ru', 'zh_CN'] as const

export type SupportedLocale = (typeof supportedLocales)[number]

/**
 * The language to show: the chosen one, or else the device's first preferred language that the app supports. Only the
 * language counts, so "zh_TW" selects "zh_CN". The default is English.
 */
export function resolveLocale(
  chosen: string | null | undefined,
  preferred: readonly string[],
): SupportedLocale {
  const wanted = getLocaleForString(chosen)
  const locales = wanted === undefined ? preferred : [wanted]
  return locales.map(supportedLocaleOf).find((locale) => locale !== undefined) ?? 'en'
}

/** Returns the text if it has at most the three parts of a locale: language, script and region. Otherwise undefined. */
export function getLocaleForString(text: string | null | undefined): string | undefined {
  return text != null && text.split('_').length <= 3 ? text : undefined
}

/** The language tag for HTML and `Intl`, such as "zh-CN". */
export function languageTag(locale: SupportedLocale): string {
  return locale.replace('_', '-')
}

const supportedLocaleOf = (locale: string) =>
  supportedLocales.find((supported) => languageOf(supported) === languageOf(locale))

const languageOf = (locale: string) => locale.split(/[-_]/, 1)[0]?.toLowerCase()
