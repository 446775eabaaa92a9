import { clamp } from '../motion/clamp.ts'
import { lstarFromY, yFromLstar } from './color-utils.ts'

/** The contrast ratio of two tones, from 1 for equal ones to 21 for black on white. */
export function ratioOfTones(toneA: number, toneB: number): number {
  const yA = yFromLstar(clamp(toneA, 0, 100))
  const yB = yFromLstar(clamp(toneB, 0, 100))
  return (Math.max(yA, yB) + 5) / (Math.min(yA, yB) + 5)
}

/** The lowest tone above this one with the contrast ratio, if there is one. */
export function lighter(ratio: number, tone: number): number | undefined {
  return toneWithin(lstarFromY(ratio * (yFromLstar(tone) + 5) - 5) + 0.4)
}

/** The highest tone below this one with the contrast ratio, if there is one. */
export function darker(ratio: number, tone: number): number | undefined {
  return toneWithin(lstarFromY((yFromLstar(tone) + 5) / ratio - 5) - 0.4)
}

/** A tone for text or icons on a background of this tone. */
export function foregroundTone(backgroundTone: number, ratio: number): number {
  const light = lighter(ratio, backgroundTone) ?? 100
  const dark = darker(ratio, backgroundTone) ?? 0
  const lightRatio = ratioOfTones(light, backgroundTone)
  const darkRatio = ratioOfTones(dark, backgroundTone)
  if (!tonePrefersLightForeground(backgroundTone)) {
    return darkRatio >= ratio || darkRatio >= lightRatio ? dark : light
  }
  const equallyPoor =
    lightRatio < ratio && darkRatio < ratio && Math.abs(lightRatio - darkRatio) < 0.1
  return lightRatio >= ratio || lightRatio >= darkRatio || equallyPoor ? light : dark
}

export function tonePrefersLightForeground(tone: number): boolean {
  return Math.round(tone) < 60
}

function toneWithin(tone: number): number | undefined {
  return tone >= 0 && tone <= 100 ? tone : undefined
}
