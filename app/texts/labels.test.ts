/*
 * Checks the labels that have a case beyond their table, with the English texts that are current
 * before any language is loaded.
 */
import { expect, test } from 'vitest'
import { currentAppLocalizations } from './app-localizations.ts'
import { delayFailureText, localeLabel } from './labels.ts'

const texts = currentAppLocalizations.value

test('a stored locale has the name of its language only where the app speaks exactly it', () => {
  expect(localeLabel('zh_CN', texts)).toBe('Simplified Chinese')
  expect(localeLabel('en_GB', texts)).toBe('en_GB')
})

test.each([
  [-1, 'Timeout'],
  [0, 'Failed'],
  [-2, 'Failed'],
])('a delay of %i is shown as "%s"', (delay, text) => {
  expect(delayFailureText(delay, texts)).toBe(text)
})
