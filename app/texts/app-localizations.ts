import { computed, type ReadonlySignal, signal } from '@preact/signals-core'
import english from './catalogues/en.ts'
import { languageTag, type SupportedLocale } from './locales.ts'
import { formatMessage, type MessageArguments } from './message.ts'

type English = typeof english
export type TextKey = keyof English

/** All texts of the app in one language. A text with placeholders is a function of their values. */
export type AppLocalizations = {
  readonly [Key in TextKey]: MessageArguments<English[Key]> extends []
    ? string
    : (...args: MessageArguments<English[Key]>) => string
}

/** The key of a text that takes no arguments. */
export type PlainTextKey = {
  [Key in TextKey]: AppLocalizations[Key] extends string ? Key : never
}[TextKey]

/** The content of a translation file. Missing texts are shown in English. */
export type Translation = {
  readonly [Key in TextKey]?: Showing<MessageArguments<English[Key]>>
}

/** A text that contains a placeholder for each argument. */
type Showing<Arguments extends unknown[]> = Arguments extends [...infer Earlier, unknown]
  ? Showing<Earlier> & `${string}{${Arguments['length'] & number}${string}`
  : string

const translations: Record<SupportedLocale, () => Promise<{ default: Translation }>> = {
  en: async () => ({ default: {} }),
  es: () => import('./catalogues/es.ts'),
  fr: () => import('./catalogues/fr.ts'),
  ja: () => import('./catalogues/ja.ts'),
  ko: () => import('./catalogues/ko.ts'),
  ru: () => import('./catalogues/ru.ts'),
  zh_CN: () => import('./catalogues/zh_CN.ts'),
}

const englishTexts = localize('en', english, null)
const loaded = signal<{ locale: SupportedLocale; texts: AppLocalizations }>({
  locale: 'en',
  texts: englishTexts,
})
let lastWanted: SupportedLocale = 'en'

/** The texts of the current language. Components use `useAppLocalizations`. */
export const currentAppLocalizations: ReadonlySignal<AppLocalizations> = computed(
  () => loaded.value.texts,
)

export const loadedLocale: ReadonlySignal<SupportedLocale> = computed(() => loaded.value.locale)

/** Changes the app's language. Throws if its texts can't be loaded; then the language stays. */
export async function loadAppLocalizations(locale: SupportedLocale): Promise<void> {
  lastWanted = locale
  const { default: translation } = await translations[locale]()
  if (locale !== lastWanted) return
  // Chinese, Japanese and Korean draw Han characters differently, and `lang` selects the variant.
  if (globalThis.document) document.documentElement.lang = languageTag(locale)
  loaded.value = { locale, texts: localize(locale, translation, englishTexts) }
}

/** Creates the texts of a language, with those of another one as fallback. */
function localize(
  locale: SupportedLocale,
  messages: Translation,
  fallback: AppLocalizations | null,
): AppLocalizations {
  let rules: Intl.PluralRules | undefined
  const texts = Object.create(fallback)
  for (const [key, text] of Object.entries(messages)) {
    // French has a space beside these marks, which may not stand on a line alone. Nor may the "e-" of "e-mail" end one.
    const message = text
      .replace(/ (?=[;:?!%»])|(?<=«) /g, '\u00a0')
      .replaceAll('e-mail', 'e-\u2060mail')
    texts[key] = message.includes('{')
      ? (...args: (string | number)[]) => {
          rules ??= new Intl.PluralRules(languageTag(locale))
          return formatMessage(message, args, rules)
        }
      : message
  }
  return texts
}
