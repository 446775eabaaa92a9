/*
 * Turns one seed colour into the full set of colours for a light or a dark interface. The style
 * picks a variant, from which `dynamicScheme` derives palettes, and most roles are then read from
 * those at the tone the role asks for. Three groups depart from that: the accent can be the seed
 * itself, its container has a palette with limited chroma, and the surfaces get their own chroma
 * and, in the dark, partly their own tones.
 */
import { clamp } from '../motion/clamp.ts'
import type { Color } from './color-utils.ts'
import { type DynamicColor, getArgb, getTone } from './dynamic-color.ts'
import { dynamicScheme, type Variant } from './dynamic-scheme.ts'
import { Hct } from './hct.ts'
import { MaterialDynamicColors as roles } from './material-dynamic-colors.ts'
import { TonalPalette } from './tonal-palette.ts'

export type Brightness = 'light' | 'dark'

/** Every colour the kit draws with, by what it is for. */
export interface ColorScheme {
  /**
   * `toPureBlack` and `elevated` read this to return a light scheme unchanged.
   */
  readonly brightness: Brightness
  readonly primary: Color
  readonly onPrimary: Color
  readonly primaryContainer: Color
  readonly onPrimaryContainer: Color
  readonly primaryFixed: Color
  readonly primaryFixedDim: Color
  readonly onPrimaryFixed: Color
  readonly onPrimaryFixedVariant: Color
  readonly secondary: Color
  readonly onSecondary: Color
  readonly secondaryContainer: Color
  readonly onSecondaryContainer: Color
  readonly secondaryFixed: Color
  readonly secondaryFixedDim: Color
  readonly onSecondaryFixed: Color
  readonly onSecondaryFixedVariant: Color
  readonly tertiary: Color
  readonly onTertiary: Color
  readonly tertiaryContainer: Color
  readonly onTertiaryContainer: Color
  readonly tertiaryFixed: Color
  readonly tertiaryFixedDim: Color
  readonly onTertiaryFixed: Color
  readonly onTertiaryFixedVariant: Color
  readonly error: Color
  readonly onError: Color
  readonly errorContainer: Color
  readonly onErrorContainer: Color
  /**
   * The page itself. Its distance in tone from `surfaceContainer` is the step by which `elevated`
   * lightens the surfaces that have no lighter neighbour to copy.
   */
  readonly surface: Color
  readonly onSurface: Color
  readonly surfaceDim: Color
  readonly surfaceBright: Color
  readonly surfaceContainerLowest: Color
  readonly surfaceContainerLow: Color
  readonly surfaceContainer: Color
  readonly surfaceContainerHigh: Color
  readonly surfaceContainerHighest: Color
  readonly onSurfaceVariant: Color
  readonly outline: Color
  readonly outlineVariant: Color
  readonly shadow: Color
  readonly scrim: Color
  readonly inverseSurface: Color
  readonly onInverseSurface: Color
  readonly inversePrimary: Color
  /**
   * The same value as `primary`.
   */
  readonly surfaceTint: Color
}

/** How much of the seed colour a scheme shows, from all of it to none. */
export type ColorStyle = 'vivid' | 'tinted' | 'soft' | 'monochrome'

/**
 * Vivid and tinted share a variant and so have the same accents; they differ only in the tint that
 * `neutral` applies.
 */
const variants: Record<ColorStyle, Variant> = {
  vivid: 'content',
  tinted: 'content',
  soft: 'tonalSpot',
  monochrome: 'monochrome',
}

/** The complete scheme that follows from one colour. */
export function seededColorScheme(
  brightness: Brightness,
  seed: Color,
  style: ColorStyle = 'vivid',
): ColorScheme {
  const dark = brightness === 'dark'
  const source = Hct.fromInt(seed)
  const variant = variants[style]
  const scheme = dynamicScheme(source, variant, dark)
  const argb = (role: DynamicColor) => getArgb(role, scheme)

  const { hue, chroma } = scheme.palettes.primary
  // The cap keeps the container calmer than a strong accent: a chroma of 80 becomes 48, one of 20
  // stays. Its tones 90 and 30 swap places between light and dark.
  const container = new TonalPalette(hue, Math.min(chroma, 48))
  const { primary, onPrimary } =
    variant === 'content'
      ? accentOf(source, dark)
      : { primary: argb(roles.primary), onPrimary: argb(roles.onPrimary) }

  // A chroma of 30 gives a tint of 5, and from 60 upwards it stays at 10. Other styles leave it
  // undefined, not 0, because a 0 would pass the `??` below and turn the surfaces grey.
  const tint = style === 'tinted' ? Math.min(source.chroma / 6, 10) : undefined
  // Colours a surface or a thin outline. A tint replaces the limited chroma altogether, so it may
  // exceed `maxChroma`, while the hue stays that of the role's palette. `darkTone` counts only in
  // a dark scheme; without it the role's own tone holds.
  const neutral = (role: DynamicColor, maxChroma: number, darkTone?: number): Color => {
    const palette = scheme.palettes[role.palette]
    const tone = (dark ? darkTone : undefined) ?? getTone(role, scheme)
    return Hct.from(palette.hue, tint ?? Math.min(palette.chroma, maxChroma), tone).argb
  }

  // In the dark the three upper containers have the tones 15, 21 and 27. Keep them evenly spaced:
  // `elevated` moves each up to the next and adds the last gap once more.
  return {
    brightness,
    primary,
    onPrimary,
    primaryContainer: container.get(dark ? 30 : 90),
    onPrimaryContainer: container.get(dark ? 90 : 30),
    primaryFixed: argb(roles.primaryFixed),
    primaryFixedDim: argb(roles.primaryFixedDim),
    onPrimaryFixed: argb(roles.onPrimaryFixed),
    onPrimaryFixedVariant: argb(roles.onPrimaryFixedVariant),
    secondary: argb(roles.secondary),
    onSecondary: argb(roles.onSecondary),
    secondaryContainer: argb(roles.secondaryContainer),
    onSecondaryContainer: argb(roles.onSecondaryContainer),
    secondaryFixed: argb(roles.secondaryFixed),
    secondaryFixedDim: argb(roles.secondaryFixedDim),
    onSecondaryFixed: argb(roles.onSecondaryFixed),
    onSecondaryFixedVariant: argb(roles.onSecondaryFixedVariant),
    tertiary: argb(roles.tertiary),
    onTertiary: argb(roles.onTertiary),
    tertiaryContainer: argb(roles.tertiaryContainer),
    onTertiaryContainer: argb(roles.onTertiaryContainer),
    tertiaryFixed: argb(roles.tertiaryFixed),
    tertiaryFixedDim: argb(roles.tertiaryFixedDim),
    onTertiaryFixed: argb(roles.onTertiaryFixed),
    onTertiaryFixedVariant: argb(roles.onTertiaryFixedVariant),
    error: argb(roles.error),
    onError: argb(roles.onError),
    errorContainer: argb(roles.errorContainer),
    onErrorContainer: argb(roles.onErrorContainer),
    surface: neutral(roles.surface, dark ? 3 : 1.5),
    onSurface: dark ? scheme.palettes.neutral.get(97) : argb(roles.onSurface),
    surfaceDim: neutral(roles.surfaceDim, 3),
    surfaceBright: neutral(roles.surfaceBright, dark ? 3 : 1.5),
    surfaceContainerLowest: neutral(roles.surfaceContainerLowest, 3),
    surfaceContainerLow: neutral(roles.surfaceContainerLow, 3),
    surfaceContainer: neutral(roles.surfaceContainer, 3, 15),
    surfaceContainerHigh: neutral(roles.surfaceContainerHigh, 3, 21),
    surfaceContainerHighest: neutral(roles.surfaceContainerHighest, 3, 27),
    onSurfaceVariant: argb(roles.onSurfaceVariant),
    outline: argb(roles.outline),
    outlineVariant: neutral(roles.outlineVariant, 4),
    shadow: argb(roles.shadow),
    scrim: argb(roles.scrim),
    inverseSurface: argb(roles.inverseSurface),
    onInverseSurface: argb(roles.inverseOnSurface),
    inversePrimary: argb(roles.inversePrimary),
    surfaceTint: primary,
  }
}

/** The seed as the primary colour, lighter or darker only as far as legible text on it needs. */
function accentOf(source: Hct, dark: boolean): { primary: Color; onPrimary: Color } {
  // In the light a tone of 80 comes down to 60 and one of 20 goes up to 35. In the dark 64 becomes
  // 67, 40 becomes 50 and 80 becomes 75.
  const tone = dark ? clamp(source.tone + 3, 50, 75) : clamp(source.tone, 35, 60)
  // An unmoved tone returns the seed's own number, with no conversion that could shift a channel.
  // White on tone 60 has a contrast of about 3.2; above that the text changes to tone 10 of the
  // same hue, which has about 5.6 on tone 61.
  return {
    primary: tone === source.tone ? source.argb : Hct.from(source.hue, source.chroma, tone).argb,
    onPrimary: tone <= 60 ? 0xffffffff : new TonalPalette(source.hue, source.chroma).get(10),
  }
}
