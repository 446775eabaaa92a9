/*
 * Derives six tonal palettes from a source colour and a variant, and bundles them with the
 * brightness by which colour roles pick their tones. A request first looks in a cache shared by
 * the whole module and computes the palettes only on a miss. Schemes that find the same entry hold
 * the same palette objects, and so also share the tones those have already computed.
 */
import { RecentResults } from '../common/recent-results.ts'
import { analogue, fixIfDisliked } from './analogue.ts'
import { sanitizeDegrees } from './color-utils.ts'
import type { Hct } from './hct.ts'
import { TonalPalette } from './tonal-palette.ts'

/** How the palettes of a scheme follow from its source colour. */
export type Variant = 'tonalSpot' | 'content' | 'monochrome'

export interface Palettes {
  readonly primary: TonalPalette
  readonly secondary: TonalPalette
  readonly tertiary: TonalPalette
  readonly neutral: TonalPalette
  readonly neutralVariant: TonalPalette
  readonly error: TonalPalette
}

/** The palettes and the brightness from which each colour role draws its colour. */
export interface DynamicScheme {
  readonly source: Hct
  readonly variant: Variant
  readonly dark: boolean
  readonly palettes: Palettes
}

export function dynamicScheme(source: Hct, variant: Variant, dark: boolean): DynamicScheme {
  // Brightness is left out of the key because the palettes don't depend on it. Anything else that
  // `makePalettes` comes to read must join the key, or one scheme would get the palettes of
  // another.
  const palettes = paletteCache.get(`${variant} ${source.argb}`, () =>
    makePalettes(source, variant),
  )
  return { source, variant, dark, palettes }
}

/**
 * The same object in every scheme, as it doesn't depend on the source.
 */
const error = new TonalPalette(25, 84)

/** Cached, since content palettes take milliseconds to compute, and light and dark schemes share them. */
const paletteCache = new RecentResults<Palettes>()

function makePalettes(source: Hct, variant: Variant): Palettes {
  const { hue, chroma } = source
  const ofHue = (amount: number) => new TonalPalette(hue, amount)
  switch (variant) {
    case 'tonalSpot':
      return {
        primary: ofHue(36),
        secondary: ofHue(16),
        tertiary: new TonalPalette(sanitizeDegrees(hue + 60), 24),
        neutral: ofHue(6),
        neutralVariant: ofHue(8),
        error,
      }
    // Everything scales with the source. A chroma of 48 gives a secondary of max(16, 24) = 24, a
    // neutral of 6 and a neutral variant of 10; above 64, subtracting 32 leaves more than halving
    // does.
    case 'content': {
      const tertiary = fixIfDisliked(analogue(source))
      return {
        primary: ofHue(chroma),
        secondary: ofHue(Math.max(chroma - 32, chroma * 0.5)),
        tertiary: new TonalPalette(tertiary.hue, tertiary.chroma),
        neutral: ofHue(chroma / 8),
        neutralVariant: ofHue(chroma / 8 + 4),
        error,
      }
    }
    case 'monochrome': {
      // At chroma 0 the solver returns a plain grey for the tone, so the hue has no effect.
      const grey = ofHue(0)
      return {
        primary: grey,
        secondary: grey,
        tertiary: grey,
        neutral: grey,
        neutralVariant: grey,
        error,
      }
    }
  }
}
