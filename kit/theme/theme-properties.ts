import type { CSSProperties } from 'react'
import { cssColor } from '../color/adjust-color.ts'
import type { ColorScheme } from '../color/color-scheme.ts'
import type { Color } from '../color/color-utils.ts'
import { semanticColors } from '../color/semantic-colors.ts'
import { systemFontOf } from './fonts.ts'
import { propertyName } from './property-name.ts'
import { fontProperties } from './text-styles.ts'
import type { ThemeData } from './theme-data.ts'

/**
 * What style sheets read of a theme. Colour roles and text styles keep their names: `--on-surface`, `--success`,
 * `--text-body`, `--text-body-emphasized`.
 */
export function themeProperties(theme: ThemeData): CSSProperties {
  const { colorScheme, elevatedColorScheme = colorScheme, visualDensity } = theme
  const { brightness, ...roles } = colorScheme
  const elevatedSurfaces = surfaces.map(
    (role) => [`elevated-${role}`, elevatedColorScheme[role]] as const,
  )
  return {
    colorScheme: brightness,
    ...colorProperties(Object.entries({ ...roles, ...semanticColors(colorScheme) })),
    ...colorProperties(elevatedSurfaces),
    ...fontProperties,
    '--font': fontFamilies(theme),
    '--density-horizontal': `${visualDensity.horizontal * 4}px`,
    '--density-vertical': `${visualDensity.vertical * 4}px`,
    '--tap-target': theme.tapTargetSize === 'padded' ? '48px' : '0px',
    // The filter of what is being pressed: it fades on a light page, and lights up on a dark one.
    '--pressed': brightness === 'dark' ? 'contrast(0.667) brightness(1.2)' : 'opacity(0.75)',
  }
}

const surfaces = [
  'surface',
  'surfaceDim',
  'surfaceBright',
  'surfaceContainerLowest',
  'surfaceContainerLow',
  'surfaceContainer',
  'surfaceContainerHigh',
  'surfaceContainerHighest',
] as const satisfies (keyof ColorScheme)[]

function colorProperties(colors: (readonly [name: string, color: Color])[]) {
  return Object.fromEntries(colors.map(([name, color]) => [propertyName(name), cssColor(color)]))
}

function fontFamilies({ platform, fontFamily, fontFamilyFallback }: ThemeData): string {
  const system = systemFontOf(platform)
  const families = [
    'Flags',
    'Twemoji',
    fontFamily ?? system.family,
    ...(fontFamilyFallback ?? system.fallback),
  ]
  // A generic name in quotes would be that of an ordinary font.
  const quoted = families.map((name) => (name === 'system-ui' ? name : JSON.stringify(name)))
  return [...quoted, 'sans-serif'].join(', ')
}
