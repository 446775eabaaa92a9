import { mixColors, withOpacity } from '../../color/adjust-color.ts'
import type { Color } from '../../color/color-utils.ts'
import { clamp } from '../../motion/clamp.ts'

/** The look of a pane. Distances are in pixels. */
export interface LiquidGlassStyle {
  readonly tint: Color
  /** Shifts the backdrop towards white, or below 0 towards black, so that text on it can be read. */
  readonly toneShift: number
  readonly blur: number
  /** The share of a second blur, `hazeBlur`, that lies over the first. */
  readonly haze: number
  readonly hazeBlur: number
  /** The strength of the refraction: the edge shows what lies further in, or below 0 further out. */
  readonly refraction: number
  /** The width of the edge that refracts. */
  readonly bezel: number
  readonly saturation: number
  readonly brightness: number
  readonly edgeLight: number
  readonly edgeWidth: number
  /** The share by which red is refracted more, and blue less. */
  readonly fringe: number
  /** How far beyond the pane its edge can show the backdrop. */
  readonly spread: number
  /** The strength of the dark outline. */
  readonly shade: number
}

/** A dark line around a pane, by its strength at the sides, the corners and in between, and light above and below. */
export interface LiquidGlassRim {
  readonly lineEdge: number
  readonly lineCorner: number
  readonly lineMiddle: number
  readonly shine: number
}

export function lerp(from: LiquidGlassStyle, to: LiquidGlassStyle, t: number): LiquidGlassStyle {
  return { ...between(from, to, t), tint: mixColors(from.tint, to.tint, t) }
}

/** Fades a style. At 0 the glass can't be seen. */
export function scale(style: LiquidGlassStyle, t: number): LiquidGlassStyle {
  const { tint, hazeBlur, bezel, edgeWidth } = style
  return lerp({ ...clear, tint: withOpacity(tint, 0), hazeBlur, bezel, edgeWidth }, style, clamp(t))
}

export function scaleRim(rim: LiquidGlassRim, t: number): LiquidGlassRim {
  return between({ lineEdge: 0, lineCorner: 0, lineMiddle: 0, shine: 0 }, rim, clamp(t))
}

/** Simplifies a style for `standard` quality and for frost. */
export function cheapened(style: LiquidGlassStyle): LiquidGlassStyle {
  const blur = style.haze > 0 ? style.hazeBlur : style.blur
  return { ...style, blur, haze: 0, hazeBlur: 0, spread: 0, fringe: 0 }
}

/** Glass that can't be seen. */
export const clear: LiquidGlassStyle = {
  tint: 0,
  toneShift: 0,
  blur: 0,
  haze: 0,
  hazeBlur: 0,
  refraction: 0,
  bezel: 20,
  saturation: 1,
  brightness: 1,
  edgeLight: 0,
  edgeWidth: 1.3,
  fringe: 0,
  spread: 0,
  shade: 0,
}

function between<Numbers extends Record<keyof Numbers, number>>(
  from: Numbers,
  to: Numbers,
  t: number,
) {
  const names = Object.keys(from) as (keyof Numbers)[]
  const mixed = names.map((name) => [name, from[name] + (to[name] - from[name]) * t])
  return Object.fromEntries(mixed) as Numbers
}
