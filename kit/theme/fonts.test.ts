/*
 * Runs `appFontFamilyFallback` over a table of platforms, chosen fonts and reading languages, and
 * compares the whole list, order included.
 */
import { expect, it } from 'vitest'
import { appFontFamilyFallback } from './fonts.ts'

const linux = ['Ubuntu', 'Cantarell', 'DejaVu Sans', 'Liberation Sans', 'Arial']

// The system font is expected only beside a chosen one. The Han fonts follow the first Chinese,
// Japanese or Korean locale: `en-US`, `zh-TW` gives the traditional set, and no such locale the
// simplified one.
it.each([
  { platform: 'android', chosen: undefined, locales: ['ja'], fonts: [] },
  { platform: 'android', chosen: 'Lora', locales: ['ja'], fonts: ['Roboto'] },
  {
    platform: 'linux',
    chosen: undefined,
    locales: ['ja', 'zh'],
    fonts: [...linux, 'Noto Sans CJK JP', 'Noto Sans JP', 'Source Han Sans'],
  },
  {
    platform: 'windows',
    chosen: 'Lora',
    locales: ['en-US', 'zh-TW'],
    fonts: ['Segoe UI', 'Microsoft JhengHei UI'],
  },
  { platform: 'macos', chosen: undefined, locales: ['zh-Hans-HK'], fonts: ['PingFang SC'] },
  { platform: 'macos', chosen: undefined, locales: ['zh-hant'], fonts: ['PingFang TC'] },
  {
    platform: 'macos',
    chosen: undefined,
    locales: ['en-US@posix', 'C', '', 'ko'],
    fonts: ['Apple SD Gothic Neo'],
  },
  { platform: 'macos', chosen: undefined, locales: [], fonts: ['PingFang SC'] },
] as const)('on $platform $locales read with $chosen fall back to $fonts', (row) => {
  expect(appFontFamilyFallback(row.chosen, row.locales, row.platform)).toEqual(row.fonts)
})
