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

/** The colour that lies a share of the way from one to another. */
export function mixColors(from: Color, to: Color, share: number): Color {
  const channel = (shift: number) => {
    const [a, b] = [(from >>> shift) & 0xff, (to >>> shift) & 0xff]
    return Math.round(a + (b - a) * clamp(share)) << shift
  }
  return (channel(24) | channel(16) | channel(8) | channel(0)) >>> 0
}

export function cssColor(color: Color): string {
  const rgba = ((color << 8) | (color >>> 24)) >>> 0
  return `#${rgba.toString(16).padStart(8, '0')}`
}
