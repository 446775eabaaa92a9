import { type Color, labFromArgb, sanitizeDegrees } from './color-utils.ts'
import { Hct } from './hct.ts'
import { solveToInt } from './hct-solver.ts'

/** The analogous colour: a sixth of the way round the colour wheel, measured in colour temperature, not in degrees. */
export function analogue(source: Hct): Hct {
  return Hct.fromInt(precomputedAnalogues.get(source.argb) ?? computeAnalogue(source))
}

/** The analogue of the default seed, which nearly every start needs. Computing it would take longer than a frame. */
export const precomputedAnalogues: ReadonlyMap<Color, Color> = new Map([[0xfff47735, 0xffa79e00]])

export function computeAnalogue(source: Hct): Color {
  const wheel = Array.from({ length: 360 }, (_, hue) => solveToInt(hue, source.chroma, source.tone))
  const temperatures = wheel.map(rawTemperature)
  const extremes = [...temperatures, rawTemperature(source.argb)]
  const coldest = Math.min(...extremes)
  const range = Math.max(...extremes) - coldest
  const relative = temperatures.map((warmth) => (range === 0 ? 0.5 : (warmth - coldest) / range))

  const start = Math.round(source.hue)
  const stepTo = (index: number) =>
    Math.abs(relative[index % 360]! - relative[(index + 359) % 360]!)
  let total = 0
  for (let step = 1; step < 360; step++) total += stepTo(start + step)

  let index = start
  let walked = 0
  do {
    index++
    walked += stepTo(index)
  } while (walked < total / 6)
  return wheel[index % 360]!
}

/** Moves the greenish browns that people dislike to a friendlier tone. */
export function fixIfDisliked(color: Hct): Hct {
  const hue = Math.round(color.hue)
  const disliked =
    hue >= 90 && hue <= 111 && Math.round(color.chroma) > 16 && Math.round(color.tone) < 65
  return disliked ? Hct.from(color.hue, color.chroma, 70) : color
}

/** The colour temperature: negative for cold colours. */
function rawTemperature(argb: Color): number {
  const [, a, b] = labFromArgb(argb)
  const hue = sanitizeDegrees((Math.atan2(b, a) * 180) / Math.PI)
  const chroma = Math.sqrt(a * a + b * b)
  const fromWarmest = (sanitizeDegrees(hue - 50) * Math.PI) / 180
  return -0.5 + 0.02 * chroma ** 1.07 * Math.cos(fromWarmest)
}
