/*
 * Pins the contrast formula, its limits and the choice of text tones; tones outside 0 to 100 count
 * as the nearest end.
 */
import { expect, it } from 'vitest'
import { darker, foregroundTone, lighter, ratioOfTones } from './contrast.ts'

it.each([
  { tones: [0, 100], ratio: 21 },
  { tones: [50, 50], ratio: 1 },
  { tones: [-20, 120], ratio: 21 },
])('the contrast of $tones is $ratio', ({ tones, ratio }) => {
  expect(ratioOfTones(tones[0]!, tones[1]!)).toBeCloseTo(ratio, 6)
})

it('finds the nearest tone that contrasts enough, where there is one', () => {
  expect(lighter(3, 50)).toBeCloseTo(85.015, 3)
  expect(darker(3, 50)).toBeCloseTo(18.85, 3)
  expect(lighter(4.5, 100)).toBeUndefined()
  expect(darker(4.5, 0)).toBeUndefined()
})

// On tone 50 white reaches only 4.48, so dark text wins; on 40 neither side reaches 7, and white
// comes closer.
it.each([
  { background: 98, ratio: 7, text: 36.106 },
  { background: 6, ratio: 7, text: 65.875 },
  { background: 90, ratio: 4.5, text: 42.465 },
  { background: 50, ratio: 4.5, text: 1.444 },
  { background: 40, ratio: 7, text: 100 },
])('text on tone $background is at $text for a ratio of $ratio', ({ background, ratio, text }) => {
  expect(foregroundTone(background, ratio)).toBeCloseTo(text, 2)
})
