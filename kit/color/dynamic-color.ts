import { clamp } from '../motion/clamp.ts'
import type { Color } from './color-utils.ts'
import {
  darker,
  foregroundTone,
  lighter,
  ratioOfTones,
  tonePrefersLightForeground,
} from './contrast.ts'
import type { DynamicScheme, Palettes } from './dynamic-scheme.ts'

/** A colour role: the palette and the tone it asks for, and what it must stand out against. */
export interface DynamicColor {
  readonly palette: keyof Palettes
  readonly tone: (scheme: DynamicScheme) => number
  readonly against?: Against
  readonly toneDeltaPair?: () => ToneDeltaPair
}

export interface Against {
  readonly background: (scheme: DynamicScheme) => DynamicColor
  readonly secondBackground?: () => DynamicColor
  /** The minimum contrast ratio. */
  readonly contrast: number
}

/** Two backgrounds that stay at least ten tones apart. */
export interface ToneDeltaPair {
  readonly roleA: DynamicColor
  readonly roleB: DynamicColor
  /**
   * `nearer`: role A is the one nearer to the background in tone. `lighter`: role A is the lighter one, and when one of
   * the two has to leave the tones on which text is hard to read, the other moves with it.
   */
  readonly polarity: 'nearer' | 'lighter'
}

export function getArgb(color: DynamicColor, scheme: DynamicScheme): Color {
  return scheme.palettes[color.palette].get(getTone(color, scheme))
}

/** The tone a role ends with, once it contrasts enough with its background. */
export function getTone(color: DynamicColor, scheme: DynamicScheme): number {
  const { against, toneDeltaPair } = color
  if (!against) return color.tone(scheme)
  const backgroundTone = getTone(against.background(scheme), scheme)
  if (toneDeltaPair) return pairedTone(color, toneDeltaPair(), backgroundTone, scheme)
  const tone = contrastingTone(color, backgroundTone, scheme)
  if (!against.secondBackground) return tone
  const secondTone = getTone(against.secondBackground(), scheme)
  return toneBetween(tone, backgroundTone, secondTone, against.contrast)
}

function contrastingTone(color: DynamicColor, backgroundTone: number, scheme: DynamicScheme) {
  const tone = color.tone(scheme)
  const contrast = color.against?.contrast ?? 1
  return ratioOfTones(backgroundTone, tone) < contrast
    ? foregroundTone(backgroundTone, contrast)
    : tone
}

function toneBetween(tone: number, first: number, second: number, contrast: number): number {
  if (ratioOfTones(first, tone) >= contrast && ratioOfTones(second, tone) >= contrast) return tone
  const light = lighter(contrast, Math.max(first, second))
  const dark = darker(contrast, Math.min(first, second))
  return tonePrefersLightForeground(first) || tonePrefersLightForeground(second)
    ? (light ?? 100)
    : (dark ?? light ?? 0)
}

const delta = 10

function pairedTone(
  color: DynamicColor,
  { roleA, roleB, polarity }: ToneDeltaPair,
  backgroundTone: number,
  scheme: DynamicScheme,
): number {
  const { dark } = scheme
  const isNearerA = polarity === 'nearer' || !dark
  const [nearer, farther] = isNearerA ? [roleA, roleB] : [roleB, roleA]
  const away = dark ? delta : -delta
  const apart = (from: number, to: number) => (dark ? to - from : from - to) >= delta
  const farthest = dark ? Math.max : Math.min

  let near = contrastingTone(nearer, backgroundTone, scheme)
  let far = contrastingTone(farther, backgroundTone, scheme)
  if (!apart(near, far)) {
    far = clamp(near + away, 0, 100)
    if (!apart(near, far)) near = clamp(far - away, 0, 100)
  }

  const legible = dark ? 60 : 49
  if (isIllegible(near) || (polarity === 'lighter' && isIllegible(far))) {
    near = legible
    far = farthest(far, near + away)
  } else if (isIllegible(far)) {
    far = legible
  }
  return color === nearer ? near : far
}

/** On the tones from 50 to 60 black and white text are equally hard to read. */
function isIllegible(tone: number): boolean {
  return tone >= 50 && tone < 60
}
