/*
 * Defines the table of colour roles, each a recipe rather than a finished colour: a palette, a
 * rule for the tone and, for many, a background to contrast with or a partner to differ from. The
 * helpers below the table build these recipes. Whatever depends on the scheme is wrapped in a
 * function and evaluated later, so one table built at load time serves every source, variant and
 * brightness.
 */
import { fixIfDisliked } from './analogue.ts'
import { foregroundTone } from './contrast.ts'
import type { DynamicColor, ToneDeltaPair } from './dynamic-color.ts'
import type { DynamicScheme, Palettes, Variant } from './dynamic-scheme.ts'
import { Hct } from './hct.ts'

/**
 * These three are constants because other roles use them as backgrounds. The plain `surface` role
 * is built inside the table instead, since that name belongs to the helper function here.
 */
const surfaceDim = surface(87, 6)
const surfaceBright = surface(98, 24)
const inverseSurface = surface(20, 90)

/**
 * In monochrome the three accents share one grey palette, so only their tones tell them apart:
 * primary starts from black in light schemes and from white in dark ones. With `content`, the
 * container takes the tone of the source itself, in light and dark alike.
 */
const [primary, primaryContainer] = accent(
  'primary',
  tones(40, 80, { monochrome: [0, 100] }),
  tones(90, 30, { monochrome: [25, 85], content: ({ source }) => source.tone }),
)
const [secondary, secondaryContainer] = accent(
  'secondary',
  tones(40, 80),
  tones(90, 30, { monochrome: [85, 30], content: chromaticTone }),
)
const [tertiary, tertiaryContainer] = accent(
  'tertiary',
  tones(40, 80, { monochrome: [25, 90] }),
  tones(90, 30, { monochrome: [49, 60], content: likedTone }),
)
const [error, errorContainer] = accent('error', tones(40, 80), tones(90, 30))

/**
 * For every variant except monochrome, which passes its own four tones to `fixed`.
 */
const fixedTones: FixedTones = [90, 80, 10, 30]
/**
 * Monochrome turns the usual order round here: a dark pair of 40 and 30 carries light text of 100
 * and 90, where other variants put text of 10 and 30 on 90 and 80.
 */
const [primaryFixed, primaryFixedDim, onPrimaryFixed, onPrimaryFixedVariant] = fixed(
  'primary',
  [40, 30, 100, 90],
)
const [secondaryFixed, secondaryFixedDim, onSecondaryFixed, onSecondaryFixedVariant] = fixed(
  'secondary',
  [80, 70, 10, 25],
)
const [tertiaryFixed, tertiaryFixedDim, onTertiaryFixed, onTertiaryFixedVariant] = fixed(
  'tertiary',
  [40, 30, 100, 90],
)

/** Every colour role that a scheme can be asked for. */
export const MaterialDynamicColors = {
  surface: surface(98, 6),
  surfaceDim,
  surfaceBright,
  surfaceContainerLowest: surface(100, 4),
  surfaceContainerLow: surface(96, 10),
  surfaceContainer: surface(94, 12),
  surfaceContainerHigh: surface(92, 17),
  surfaceContainerHighest: surface(90, 22),
  onSurface: on(highestSurface, 7, 'neutral', tones(10, 90)),
  onSurfaceVariant: on(highestSurface, 4.5, 'neutralVariant', tones(30, 80)),
  outline: on(highestSurface, 3, 'neutralVariant', tones(50, 60)),
  outlineVariant: on(highestSurface, 1, 'neutralVariant', tones(80, 30)),
  shadow: surface(0, 0),
  scrim: surface(0, 0),
  inverseSurface,
  inverseOnSurface: on(inverseSurface, 7, 'neutral', tones(95, 20)),
  inversePrimary: on(inverseSurface, 4.5, 'primary', tones(80, 40)),

  primary,
  onPrimary: on(primary, 7, 'primary', tones(100, 20, { monochrome: [90, 10] })),
  primaryContainer,
  primaryFixed,
  primaryFixedDim,
  onPrimaryFixed,
  onPrimaryFixedVariant,

  secondary,
  onSecondary: on(secondary, 7, 'secondary', tones(100, 20, { monochrome: [100, 10] })),
  secondaryContainer,
  onSecondaryContainer: on(
    secondaryContainer,
    4.5,
    'secondary',
    tones(30, 90, { monochrome: [10, 90], content: toneOn(secondaryContainer) }),
  ),
  secondaryFixed,
  secondaryFixedDim,
  onSecondaryFixed,
  onSecondaryFixedVariant,

  tertiary,
  onTertiary: on(tertiary, 7, 'tertiary', tones(100, 20, { monochrome: [90, 10] })),
  tertiaryContainer,
  onTertiaryContainer: on(
    tertiaryContainer,
    4.5,
    'tertiary',
    tones(30, 90, { monochrome: [100, 0], content: toneOn(tertiaryContainer) }),
  ),
  tertiaryFixed,
  tertiaryFixedDim,
  onTertiaryFixed,
  onTertiaryFixedVariant,

  error,
  onError: on(error, 7, 'error', tones(100, 20)),
  errorContainer,
  onErrorContainer: on(errorContainer, 4.5, 'error', tones(30, 90, { monochrome: [10, 90] })),
} satisfies Record<string, DynamicColor>

/**
 * The tone before any correction for contrast or for the distance to a partner.
 */
type Tone = (scheme: DynamicScheme) => number
type Tones = readonly [light: number, dark: number]
type FixedTones = readonly [bright: number, dim: number, text: number, textVariant: number]

/** The tones of a role in a light and in a dark scheme. A variant may have its own, or a rule for them. */
function tones(
  light: number,
  dark: number,
  own: Partial<Record<Variant, Tones | Tone>> = {},
): Tone {
  return (scheme) => {
    // A pair in `own` replaces both defaults, while a function also takes over the choice by
    // brightness. For `primaryContainer` in a dark scheme, tonalSpot gives 30, monochrome 85 and
    // content the tone of the source.
    const rule = own[scheme.variant] ?? [light, dark]
    return typeof rule === 'function' ? rule(scheme) : rule[scheme.dark ? 1 : 0]
  }
}

function surface(light: number, dark: number): DynamicColor {
  return { palette: 'neutral', tone: tones(light, dark) }
}

/** The surface that text must stand out against most: what is legible here is legible on every surface. */
function highestSurface({ dark }: DynamicScheme): DynamicColor {
  // Dark schemes have light text, so their lightest ordinary surface, at 24, is the hardest to
  // read on. In light schemes it is the darkest one, at 87.
  return dark ? surfaceBright : surfaceDim
}

/** Text, an icon or a line on a background. */
function on(
  background: DynamicColor | typeof highestSurface,
  contrast: number,
  palette: keyof Palettes,
  tone: Tone,
): DynamicColor {
  // A fixed role is wrapped so that `against.background` is a function in either case. This also
  // works for backgrounds that depend on the scheme, such as `highestSurface`.
  const behind = typeof background === 'function' ? background : () => background
  return { palette, tone, against: { background: behind, contrast } }
}

/** A strong colour and the calmer one of its containers. */
function accent(palette: keyof Palettes, tone: Tone, containerTone: Tone) {
  // A function, because the pair and the two roles refer to each other: `container` and `strong`
  // don't exist yet at this point and may be read only after both are assigned.
  const toneDeltaPair = (): ToneDeltaPair => ({
    roleA: container,
    roleB: strong,
    polarity: 'nearer',
  })
  const strong: DynamicColor = { ...on(highestSurface, 4.5, palette, tone), toneDeltaPair }
  // Any two colours reach a contrast ratio of 1, so a container may come close to the surface,
  // while the strong colour needs 4.5.
  const container: DynamicColor = {
    ...on(highestSurface, 1, palette, containerTone),
    toneDeltaPair,
  }
  return [strong, container] as const
}

/** A container that is the same in light and dark schemes, its dim variant, and two text colours legible on both. */
function fixed(palette: keyof Palettes, monochrome: FixedTones) {
  // Both roles carry the same pair, so the relation between them is the same whichever is resolved
  // first. As in `accent`, the function delays reading them until they exist.
  const toneDeltaPair = (): ToneDeltaPair => ({ roleA: bright, roleB: dim, polarity: 'lighter' })
  const tone = (index: 0 | 1 | 2 | 3): Tone => {
    return ({ variant }) => (variant === 'monochrome' ? monochrome : fixedTones)[index]
  }
  const bright: DynamicColor = { ...on(highestSurface, 1, palette, tone(0)), toneDeltaPair }
  const dim: DynamicColor = { ...on(highestSurface, 1, palette, tone(1)), toneDeltaPair }
  // Text names both containers as backgrounds, since the same text colour may lie on the bright or
  // the dim one.
  const onBoth = (contrast: number, textTone: Tone): DynamicColor => ({
    palette,
    tone: textTone,
    against: { background: () => dim, secondBackground: () => bright, contrast },
  })
  return [bright, dim, onBoth(7, tone(2)), onBoth(4.5, tone(3))] as const
}

/** The tone of text on a container, before either is corrected for contrast. */
function toneOn(container: DynamicColor): Tone {
  // Used where the container's tone follows the source, so that no fixed text tone would suit
  // every case. It reads the tone when called, with the same scheme as the text.
  return (scheme) => foregroundTone(container.tone(scheme), 4.5)
}

function likedTone({ source, palettes }: DynamicScheme): number {
  // Looks up the tertiary colour at the tone of the source, then keeps only the tone of the
  // corrected colour. Hue and chroma still come from the palette.
  return fixIfDisliked(Hct.fromInt(palettes.tertiary.get(source.tone))).tone
}

/** The tone nearest to that of an ordinary container at which the secondary colour keeps its chroma. */
function chromaticTone({ dark, palettes }: DynamicScheme): number {
  const { hue, chroma } = palettes.secondary
  let tone = dark ? 30 : 90
  let closest = Hct.from(hue, chroma, tone).chroma
  let peak = closest
  // Light schemes step down from 90 and dark ones up from 30, towards tones where more chroma may
  // fit into sRGB. If the starting tone already reaches the wanted chroma, it is returned
  // unchanged.
  while (closest < chroma) {
    tone += dark ? 1 : -1
    const candidate = Hct.from(hue, chroma, tone).chroma
    // Stops within 0.4 of the wanted chroma, or once chroma falls below its peak. Without the
    // second test, a chroma that no tone can reach would keep the search going.
    if (peak > candidate || Math.abs(candidate - chroma) < 0.4) break
    if (Math.abs(candidate - chroma) < Math.abs(closest - chroma)) closest = candidate
    peak = Math.max(peak, candidate)
  }
  return tone
}
