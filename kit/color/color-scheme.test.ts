/*
 * Checks the path from a seed colour to a finished scheme, then what the dark surfaces do with
 * that scheme. Some tests pin exact colours, others compare two schemes role by role, and one
 * sweeps many seeds for contrast. The dark violet scheme is built once and shared, which works
 * because the functions under test return new objects or the same one and don't change their
 * input.
 */
import { describe, expect, it } from 'vitest'
import { shiftTone, withOpacity } from './adjust-color.ts'
import { type ColorScheme, type ColorStyle, seededColorScheme } from './color-scheme.ts'
import { lstarFromArgb } from './color-utils.ts'
import { ratioOfTones } from './contrast.ts'
import { elevated, toPureBlack } from './dark-surfaces.ts'
import { getArgb } from './dynamic-color.ts'
import { dynamicScheme } from './dynamic-scheme.ts'
import { Hct } from './hct.ts'
import { MaterialDynamicColors } from './material-dynamic-colors.ts'

const orange = 0xfff47735
const violet = 0xff6750a4
const dark = seededColorScheme('dark', violet, 'soft')

describe('a scheme from one colour', () => {
  it('is the known one for the default seed', () => {
    expect(seededColorScheme('light', violet, 'soft')).toMatchObject({
      primary: 0xff65558f,
      onPrimary: 0xffffffff,
      primaryContainer: 0xffe9ddff,
      secondary: 0xff625b71,
      tertiary: 0xff7e5260,
      error: 0xffba1a1a,
      onSurfaceVariant: 0xff49454e,
    })
    // `seededColorScheme` sets these three dark tones itself. They are rounded because 8-bit
    // channels can't hit a tone exactly.
    const tones = [dark.surfaceContainer, dark.surfaceContainerHighest, dark.onSurface]
    expect(tones.map((color) => Math.round(lstarFromArgb(color)))).toEqual([15, 27, 97])
  })

  it('keeps a vivid accent as near to its seed as text on it allows', () => {
    const { hue, chroma, tone } = Hct.fromInt(orange)
    const light = seededColorScheme('light', orange)
    // The light accent may have tones 35 to 60, and this orange is lighter than that, so it lands
    // on 60, the last tone with white text.
    expect(light.primary).toBe(Hct.from(hue, chroma, 60).argb)
    expect(light.onPrimary).toBe(0xffffffff)
    const night = seededColorScheme('dark', orange)
    expect(night.primary).toBe(Hct.from(hue, chroma, tone + 3).argb)
    expect(night.onPrimary).toBe(Hct.from(hue, chroma, 10).argb)
    // Tone 50 lies within the limits, so the seed must come back bit for bit.
    const medium = Hct.from(hue, chroma, 50).argb
    expect(seededColorScheme('light', medium).primary).toBe(medium)
  })

  it('tints the surfaces and nothing else', () => {
    const vivid = seededColorScheme('dark', violet, 'vivid')
    const tinted = seededColorScheme('dark', violet, 'tinted')
    // Both styles use the same variant, so just the roles that go through `neutral` may differ.
    // The keys come in the order in which the scheme is built, and the list below has to follow
    // it.
    const changed = Object.keys(vivid).filter((role) => {
      return vivid[role as keyof ColorScheme] !== tinted[role as keyof ColorScheme]
    })
    expect(changed).toEqual([
      'surface',
      'surfaceDim',
      'surfaceBright',
      'surfaceContainerLowest',
      'surfaceContainerLow',
      'surfaceContainer',
      'surfaceContainerHigh',
      'surfaceContainerHighest',
      'outlineVariant',
    ])
  })

  it('takes no colour from a monochrome seed but that of errors', () => {
    const scheme = seededColorScheme('light', orange, 'monochrome')
    expect(scheme.primary).toBe(0xff000000)
    expect(seededColorScheme('dark', orange, 'monochrome').primary).toBe(0xffffffff)
    const { brightness: _, ...roles } = scheme
    // A colour counts as grey here when its red and blue are equal; green is not compared.
    const colorful = Object.entries(roles).filter(([, color]) => {
      return ((color >> 16) & 0xff) !== (color & 0xff)
    })
    expect(colorful.map(([role]) => role)).toEqual(['error', 'errorContainer', 'onErrorContainer'])
  })

  it('is legible under every seed', () => {
    // Each row is a background, the text on it and the least contrast ratio between their tones.
    const texts = [
      ['surfaceContainerHighest', 'onSurface', 7],
      ['surfaceContainerHighest', 'onSurfaceVariant', 4.5],
      ['primaryContainer', 'onPrimaryContainer', 4.5],
      ['secondary', 'onSecondary', 4.5],
      ['secondaryContainer', 'onSecondaryContainer', 4.4],
      ['tertiaryContainer', 'onTertiaryContainer', 4.4],
      ['tertiaryFixedDim', 'onTertiaryFixedVariant', 4.4],
      ['error', 'onError', 4.5],
      ['inverseSurface', 'onInverseSurface', 7],
    ] as const
    const illegible: string[] = []
    for (const brightness of ['light', 'dark'] as const) {
      for (const style of ['vivid', 'tinted', 'soft', 'monochrome'] as ColorStyle[]) {
        // The step changes all three channels at once and gives 71 seeds, so with four styles and
        // two brightnesses 568 schemes are checked. Failures are collected, so that one run names
        // them all.
        for (let seed = 0xff000000; seed <= 0xffffffff; seed += 0x3a7b1) {
          const scheme = seededColorScheme(brightness, seed, style)
          for (const [background, text, least] of texts) {
            const ratio = ratioOfTones(
              lstarFromArgb(scheme[background]),
              lstarFromArgb(scheme[text]),
            )
            if (ratio < least)
              illegible.push(`${seed.toString(16)} ${style} ${brightness} ${text} ${ratio}`)
          }
        }
      }
    }
    expect(illegible).toEqual([])
  })

  it('shows a colourful source itself as the container of its accent', () => {
    // This asks the role directly, because `seededColorScheme` builds its primary container from a
    // palette of its own.
    const scheme = dynamicScheme(Hct.fromInt(orange), 'content', false)
    expect(getArgb(MaterialDynamicColors.primaryContainer, scheme)).toBe(orange)
  })
})

describe('a dark scheme', () => {
  it('turns black, and its lighter surfaces follow', () => {
    const black = toPureBlack(dark, true)
    expect(black.surface).toBe(0xff000000)
    // The page gives up about 6 tones to become black, and the others go down by as much: 15 to 9
    // and 27 to 21.
    expect(lstarFromArgb(black.surfaceContainer)).toBeCloseTo(9, 0)
    expect(lstarFromArgb(black.surfaceContainerHighest)).toBeCloseTo(21, 0)
    expect(black.primary).toBe(dark.primary)
    expect(toPureBlack(dark, false)).toBe(dark)
  })

  it('is one step lighter above the page', () => {
    const sheet = elevated(dark)
    expect(sheet.surface).toBe(dark.surfaceContainer)
    expect(sheet.surfaceContainerHigh).toBe(dark.surfaceContainerHighest)
    // Nothing lies above the highest surface to take over, so it repeats the last step: 27 + (27 -
    // 21) = 33.
    expect(lstarFromArgb(sheet.surfaceContainerHighest)).toBeCloseTo(33, 0)
  })

  it('leaves a light one alone', () => {
    const light = seededColorScheme('light', violet)
    expect(toPureBlack(light, true)).toBe(light)
    expect(elevated(light)).toBe(light)
  })
})

it('replaces the opacity of a colour and keeps its tone between black and white', () => {
  // 0.38 * 255 is 96.9, which rounds to 97, or 0x61.
  expect(withOpacity(0x80ff0000, 0.38)).toBe(0x61ff0000)
  // Even a shift of 0 makes the colour opaque.
  expect(shiftTone(0x80ff0000, 0)).toBe(0xffff0000)
  expect(shiftTone(orange, -200)).toBe(0xff000000)
  expect(shiftTone(orange, 200)).toBe(0xffffffff)
})
