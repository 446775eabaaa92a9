import { shiftTone } from './adjust-color.ts'
import type { ColorScheme } from './color-scheme.ts'
import { lstarFromArgb } from './color-utils.ts'

/** The dark scheme with black pages, for OLED screens. A light scheme stays as it is. */
export function toPureBlack(scheme: ColorScheme, pureBlack: boolean): ColorScheme {
  if (!pureBlack || scheme.brightness === 'light') return scheme
  const black = 0xff000000
  const step = -lstarFromArgb(scheme.surface)
  return {
    ...scheme,
    surface: black,
    surfaceDim: black,
    surfaceContainerLowest: black,
    surfaceContainerLow: shiftTone(scheme.surfaceContainerLow, step),
    surfaceContainer: shiftTone(scheme.surfaceContainer, step),
    surfaceContainerHigh: shiftTone(scheme.surfaceContainerHigh, step),
    surfaceContainerHighest: shiftTone(scheme.surfaceContainerHighest, step),
    surfaceBright: shiftTone(scheme.surfaceBright, step),
  }
}

/**
 * The dark scheme one step lighter, for what lies above the page: sheets, dialogs, menus. In a light scheme shadows are
 * enough.
 */
export function elevated(scheme: ColorScheme): ColorScheme {
  if (scheme.brightness === 'light') return scheme
  const { surface, surfaceContainer, surfaceContainerHigh, surfaceContainerHighest } = scheme
  const step = lstarFromArgb(surfaceContainer) - lstarFromArgb(surface)
  const topStep = lstarFromArgb(surfaceContainerHighest) - lstarFromArgb(surfaceContainerHigh)
  return {
    ...scheme,
    surface: surfaceContainer,
    surfaceContainer: surfaceContainerHigh,
    surfaceContainerHigh: surfaceContainerHighest,
    surfaceContainerHighest: shiftTone(surfaceContainerHighest, topStep),
    surfaceDim: shiftTone(scheme.surfaceDim, step),
    surfaceBright: shiftTone(scheme.surfaceBright, step),
    surfaceContainerLowest: shiftTone(scheme.surfaceContainerLowest, step),
    surfaceContainerLow: shiftTone(scheme.surfaceContainerLow, step),
  }
}
