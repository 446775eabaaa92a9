import { computed, type ReadonlySignal, signal } from '@preact/signals-core'
import english from './catalogues/en.ts'
import { languageTag, type SupportedLocale } from './locales.ts'
import { formatMessage, type MessageArguments } from './message.ts'

type English = typeof english
export type TextKey = keyof English

/** Every text of the app in one language. A text that shows something given is a function of it. */
export type AppLocalizations = {
  readonly [Key in TextKey]: MessageArguments<English[Key]> extends []
    ? string
    : (...args: MessageArguments<English[Key]>) => string
}

/** The key of a text that takes no arguments. */
export type PlainTextKey = {
  [Key in TextKey]: AppLocalizations[Key] extends string ? Key : never
}[TextKey]

/** A translator's file. A text that it lacks is shown in English. */
export type Translation = {
  readonly [Key in TextKey]?: Showing<MessageArguments<English[Key]>>
}

/** A text that shows each of the arguments somewhere. */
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

/** The texts of the language in use. Screens take them from `useAppLocalizations`. */
export const currentAppLocalizations: ReadonlySignal<AppLocalizations> = computed(
  () => loaded.value.texts,
)

export const loadedLocale: ReadonlySignal<SupportedLocale> = computed(() => loaded.value.locale)

/** Shows the app in another language. Where its texts can't be fetched, this fails and nothing changes. */
export async function loadAppLocalizations(locale: SupportedLocale): Promise<void> {
  lastWanted = locale
  const { default: translation } = await translations[locale]()
  if (locale !== lastWanted) return
  // Han characters are drawn differently in Chinese, Japanese and Korean.
  if (globalThis.document) document.documentElement.lang = languageTag(locale)
  loaded.value = { locale, texts: localize(locale, translation, englishTexts) }
}

/** The texts of a language, and behind them those of another one. */
function localize(
  locale: SupportedLocale,
  messages: Translation,
  behind: AppLocalizations | null,
): AppLocalizations {
  let rules: Intl.PluralRules | undefined
  const texts = Object.create(behind)
  for (const [key, message] of Object.entries(messages)) {
    texts[key] = message.includes('{')
      ? (...args: (string | number)[]) => {
          rules ??= new Intl.PluralRules(languageTag(locale))
          return formatMessage(message, args, rules)
        }
      : message
  }
  return texts
}
