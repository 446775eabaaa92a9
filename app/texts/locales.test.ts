import { expect, test } from 'vitest'
import { resolveLocale } from './locales.ts'

test.each([
  ['zh_CN', [], 'zh_CN'],
  ['en_GB', ['fr'], 'en'],
  ['de', ['fr'], 'en'],
  ['', ['fr'], 'en'],
  [undefined, ['de-AT', 'zh-Hant-HK', 'fr'], 'zh_CN'],
  [undefined, ['de'], 'en'],
  ['a_b_c_d', ['ko-KR'], 'ko'],
])('a choice of %o on a device that prefers %o shows %s', (chosen, preferred, shown) => {
  expect(resolveLocale(chosen, preferred)).toBe(shown)
})
