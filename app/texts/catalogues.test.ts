/*
 * Compares each catalogue with the English one, and looks for leftovers of the message syntax in
 * the finished texts.
 */
import { expect, test } from 'vitest'
import english from './catalogues/en.ts'
import { supportedLocales } from './locales.ts'
import { formatMessage } from './message.ts'

test.each(supportedLocales)('%s says all that English says', async (locale) => {
  const texts: Record<string, string> = (await import(`./catalogues/${locale}.ts`)).default
  // Compares the keys as well as the placeholders, so a missing text fails too. The placeholders
  // are sets, because a language may put them in another order or repeat them.
  expect(mapValues(texts, shownArguments)).toEqual(mapValues(english, shownArguments))

  const chosenByText = Object.entries(texts).filter(([key, text]) => {
    const counts = countsIn(english[key as keyof typeof english])
    return countsIn(text).some((count) => !counts.includes(count))
  })
  expect(chosenByText, 'plural forms by what English takes as a text').toEqual([])

  const rules = new Intl.PluralRules('en')
  // Fills in up to five arguments and then searches for braces, escapes, entities, three dots and
  // stray spaces. The English rules do for all languages, since the wording isn't checked here.
  const damaged = Object.values(texts).filter((text) =>
    /[{}#\\\t]|&\w+;|\.{3}|^\s| {2}| \n|\n /.test(formatMessage(text, [1, 2, 3, 4, 5], rules)),
  )
  expect(damaged).toEqual([])
})

/**
 * Without placeholders `match` returns null, which makes an empty set.
 */
const shownArguments = (text: string) => new Set(text.match(/(?<=\{)\d/g))
const countsIn = (text: string): string[] => text.match(/(?<=\{)\d(?=, plural)/g) ?? []

const mapValues = <T>(texts: Record<string, string>, of: (text: string) => T) =>
  Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, of(text)]))
