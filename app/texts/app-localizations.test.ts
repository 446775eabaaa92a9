/*
 * Checks how texts are loaded, filled in and replaced by English where a translation has none. The
 * current language is state shared by the whole module, so a test that depends on one loads it
 * first.
 */
import { expect, expectTypeOf, test, vi } from 'vitest'
import {
  type AppLocalizations,
  currentAppLocalizations,
  loadAppLocalizations,
  loadedLocale,
  type Translation,
} from './app-localizations.ts'

// Russian takes its form from the last digits: 21 and 101 count like 1, but 11 and 111 like 5, and
// a fraction such as 1.5 has a form of its own. French counts 0 like 1. Spanish and French put
// 1,000,000 in a separate plural category, which needs a form too. A number as large as 2 to the
// power of 64 is shown as a dash.
test.each([
  ['en', { 0: '0 days', 1: '1 day', 2: '2 days', 21: '21 days', [2 ** 64]: '— days' }],
  ['es', { 0: '0 días', 1: '1 día', 2: '2 días', 1_000_000: '1000000 días' }],
  ['fr', { 0: '0 jour', 1: '1 jour', 2: '2 jours', 1_000_000: '1000000 jours' }],
  ['ja', { 0: '0日', 1: '1日', 2: '2日' }],
  ['ko', { 0: '0일', 1: '1일', 2: '2일' }],
  ['ru', { 0: '0 дней', 1: '1 день', 4: '4 дня', 5: '5 дней', 11: '11 дней', 14: '14 дней' }],
  ['ru', { 21: '21 день', 22: '22 дня', 25: '25 дней', 101: '101 день', 111: '111 дней' }],
  ['ru', { 1.5: '1.5 дня' }],
  ['zh_CN', { 0: '0 天', 1: '1 天', 2: '2 天' }],
] as const)('%s counts days: %o', async (locale, days) => {
  await loadAppLocalizations(locale)
  const { inviteDays } = currentAppLocalizations.value
  // Object keys are strings, so each one is turned back into a number before it is counted.
  expect(Object.fromEntries(Object.keys(days).map((n) => [n, inviteDays(Number(n))]))).toEqual(days)
})

test('arguments are shown as they were given, wherever a language puts them', async () => {
  await loadAppLocalizations('zh_CN')
  // The second argument looks like the placeholder of the third, like a replacement pattern of
  // `String.replace` and like the number sign of a plural. If it were read again after being
  // filled in, the 5 would appear twice.
  expect(currentAppLocalizations.value.agentRulesLevel(2, '{3} $& #', 5)).toBe(
    'L2 满 5 人 {3} $& #；',
  )
})

test('no French line begins with a question mark or breaks “e-mail”', async () => {
  await loadAppLocalizations('fr')
  const { platformDeviceRemoveTitle, platformEmailCode } = currentAppLocalizations.value
  expect(platformDeviceRemoveTitle).toMatch(/appareil\u00a0\?$/)
  expect(platformEmailCode).toMatch(/e-\u2060mail$/)
})

test('the language chosen last is shown, however long the ones before take to come', async () => {
  // Both calls run up to their first `await` before either goes on, so "en" is already the last
  // wanted locale when the French texts arrive, and they are dropped.
  await Promise.all([loadAppLocalizations('fr'), loadAppLocalizations('en')])
  expect([loadedLocale.value, currentAppLocalizations.value.cancel]).toEqual(['en', 'Cancel'])
})

test('English stands behind a translation, with its own plural', async () => {
  // The modules imported so far are cached. They are cleared first, then the catalogue is
  // replaced, and only then is a fresh copy imported, with its own signals.
  vi.resetModules()
  vi.doMock('./catalogues/ru.ts', () => ({ default: { cancel: 'Отмена' } satisfies Translation }))
  const texts = await import('./app-localizations.ts')
  await texts.loadAppLocalizations('ru')
  const { cancel, secondsCount } = texts.currentAppLocalizations.value
  // Russian would count 21 like 1. The missing text comes from the English object, whose functions
  // keep the English rules, hence the plural "seconds".
  expect([cancel, secondsCount(21)]).toEqual(['Отмена', '21 seconds'])
})

// These checks count when the types are compiled; at run time they do nothing. The last one makes
// sure that a translation which drops a placeholder is refused.
test('the compiler checks the arguments of each text', () => {
  expectTypeOf<AppLocalizations['cancel']>().toEqualTypeOf<string>()
  expectTypeOf<AppLocalizations['inviteRemind']>().parameters.toEqualTypeOf<
    [number, string | number]
  >()
  expectTypeOf<{ geoUpdated: '{1} mis à jour' }>().toExtend<Translation>()
  expectTypeOf<{ geoUpdated: 'mis à jour' }>().not.toExtend<Translation>()
})
