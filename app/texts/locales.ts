/** The languages of the app, by the name under which the settings keep them, in the order of the language picker. */
export const supportedLocales = ['en', 'es', 'fr', 'ja', 'ko', 'ru', 'zh_CN'] as const

export type SupportedLocale = (typeof supportedLocales)[number]

/**
 * The language to show: the chosen one, or else the first that the device prefers and the app speaks.
 * A region that the app doesn't know ("zh_TW", "en-GB") gets its language all the same; any other locale is English.
 */
export function resolveLocale(
  chosen: string | null | undefined,
  preferred: readonly string[],
): SupportedLocale {
  const wanted = getLocaleForString(chosen)
  const locales = wanted === undefined ? preferred : [wanted]
  return locales.map(supportedLocaleOf).find((locale) => locale !== undefined) ?? 'en'
}

/** The locale that a stored text names: a language, perhaps with its script and region. None for any other text. */
export function getLocaleForString(text: string | null | undefined): string | undefined {
  return text != null && text.split('_').length <= 3 ? text : undefined
}

/** The name of a language as the page and `Intl` write it ("zh-CN"). */
export function languageTag(locale: SupportedLocale): string {
  return locale.replace('_', '-')
}

const supportedLocaleOf = (locale: string) =>
  supportedLocales.find((supported) => languageOf(supported) === languageOf(locale))

const languageOf = (locale: string) => locale.split(/[-_]/, 1)[0]?.toLowerCase()
