import { clamp } from '../motion/clamp.ts'
import type { Color } from './color-utils.ts'
import { Hct } from './hct.ts'

/** The colour with this opacity, 0 to 1, in place of its own. */
export function withOpacity(color: Color, opacity: number): Color {
  return ((Math.round(opacity * 255) << 24) | (color & 0xffffff)) >>> 0
}

/** The colour made lighter, or darker by a delta below 0. Hue and chroma stay; the result is opaque. */
export function shiftTone(color: Color, delta: number): Color {
  const { hue, chroma, tone } = Hct.fromInt(color)
  return Hct.from(hue, chroma, clamp(tone + delta, 0, 100)).argb
}

export function cssColor(color: Color): string {
  const rgba = ((color << 8) | (color >>> 24)) >>> 0
  return `#${rgba.toString(16).padStart(8, '0')}`
}
