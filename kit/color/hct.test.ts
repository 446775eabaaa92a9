/*
 * Checks the conversion between sRGB and hue, chroma and tone in both directions: reading known
 * colours, solving for a colour, and going there and back. The cases at the edges cover greys,
 * black, white, hues outside 0 to 360 and chromas that sRGB can't show.
 */
import { describe, expect, it } from 'vitest'
import { Hct } from './hct.ts'
import { solveToInt } from './hct-solver.ts'

describe('a colour seen by the eye', () => {
  it.each([
    { color: 0xffff0000, hue: 27.408, chroma: 113.358, tone: 53.233 },
    { color: 0xff00ff00, hue: 142.14, chroma: 108.41, tone: 87.737 },
    { color: 0xff0000ff, hue: 282.788, chroma: 87.231, tone: 32.303 },
    { color: 0xff000000, hue: 0, chroma: 0, tone: 0 },
    { color: 0xffffffff, hue: 209.492, chroma: 2.869, tone: 100 },
  ])('reads $color', ({ color, hue, chroma, tone }) => {
    const read = Hct.fromInt(color)
    expect(read.hue).toBeCloseTo(hue, 3)
    expect(read.chroma).toBeCloseTo(chroma, 3)
    expect(read.tone).toBeCloseTo(tone, 3)
  })

  it('finds every colour again from its own numbers', () => {
    const lost: string[] = []
    // Sixteen levels per channel make 4096 colours. Multiplying by 17 spreads 0 to 15 evenly over
    // 0 to 255.
    for (let step = 0; step < 16 ** 3; step++) {
      const [red, green, blue] = [step >> 8, (step >> 4) & 15, step & 15].map((n) => n * 17)
      // Bitwise operators yield signed 32-bit numbers, so without the final shift an opaque colour
      // would be negative and never equal the solver's result.
      const color = (0xff000000 | (red! << 16) | (green! << 8) | blue!) >>> 0
      const { hue, chroma, tone } = Hct.fromInt(color)
      if (solveToInt(hue, chroma, tone) !== color) lost.push(color.toString(16))
    }
    expect(lost).toEqual([])
  })

  it('gives the purest colour there is where the one asked for exists on no screen', () => {
    for (let hue = 0; hue < 360; hue += 15) {
      const found = Hct.from(hue, 200, 50)
      // The shorter way round the circle: for a hue of 0 found as 359.5, 899.5 % 360 is 179.5,
      // which leaves 0.5 rather than 359.5.
      const away = Math.abs(((found.hue - hue + 540) % 360) - 180)
      expect(away).toBeLessThan(1)
      expect(found.tone).toBeCloseTo(50, 0)
      expect(found.chroma).toBeGreaterThan(35)
    }
  })

  it.each([
    { asked: [120, 0, 50], found: 0xff777777 },
    { asked: [120, 80, 0], found: 0xff000000 },
    { asked: [120, 80, 100], found: 0xffffffff },
    { asked: [27.408, 113.357, 53.24], found: 0xffff0000 },
    { asked: [27.408 + 360, 113.357, 53.24], found: 0xffff0000 },
    { asked: [27.408 - 360, 113.357, 53.24], found: 0xffff0000 },
  ])('solves $asked', ({ asked: [hue, chroma, tone], found }) => {
    expect(solveToInt(hue!, chroma!, tone!)).toBe(found)
  })
})
