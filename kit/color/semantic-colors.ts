/*
 * Provides colours for success, warning and destruction that keep their hue whatever the scheme's
 * seed. Success and warning come from two fixed palettes at tones chosen by brightness, the
 * destructive colour is one of two constants, and only the alert scrim takes its colour from the
 * scheme.
 */
import { withOpacity } from './adjust-color.ts'
import type { ColorScheme } from './color-scheme.ts'
import type { Color } from './color-utils.ts'
import { Hct } from './hct.ts'
import { TonalPalette } from './tonal-palette.ts'

/** Colours that mean the same under every seed. */
export interface SemanticColors {
  readonly success: Color
  readonly successContainer: Color
  readonly onSuccessContainer: Color
  readonly warning: Color
  readonly warningContainer: Color
  readonly onWarningContainer: Color
  /** For actions that cannot be undone. */
  readonly destructive: Color
  /** Lies between an alert or a sheet and the page below it. */
  readonly alertScrim: Color
}

/**
 * Created once at load, so tones computed for one scheme are reused by the next.
 */
const successPalette = paletteOf(0xff4caf50)
const warningPalette = paletteOf(0xffff9800)

export function semanticColors({ brightness, scrim }: ColorScheme): SemanticColors {
  const dark = brightness === 'dark'
  // The container and the text on it swap tones between brightnesses: 90 under 30 in light, 30
  // under 90 in dark.
  const [strong, container, onContainer] = dark ? [80, 30, 90] : [40, 90, 30]
  return {
    success: successPalette.get(strong),
    successContainer: successPalette.get(container),
    onSuccessContainer: successPalette.get(onContainer),
    warning: warningPalette.get(strong),
    warningContainer: warningPalette.get(container),
    onWarningContainer: warningPalette.get(onContainer),
    destructive: dark ? 0xffff4245 : 0xffff383c,
    alertScrim: withOpacity(scrim, dark ? 0.48 : 0.2),
  }
}

/**
 * Keeps only hue and chroma; the tone of the given colour is dropped.
 */
function paletteOf(color: Color): TonalPalette {
  const { hue, chroma } = Hct.fromInt(color)
  return new TonalPalette(hue, chroma)
}
