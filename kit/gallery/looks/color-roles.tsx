/*
 * Shows the theme's colours as lists of swatches, each filled with one colour role and lettered in
 * another. A constant table pairs the names of the roles, and the component looks both up in the
 * colours of the current theme, so the swatches change with the theme around them. As the table is
 * `as const`, its names stay literal types and the compiler can check each lookup.
 */
import { cssColor } from '../../color/adjust-color.ts'
import { semanticColors } from '../../color/semantic-colors.ts'
import { useTheme } from '../../theme/theme.tsx'
import './color-roles.css'

/** Backgrounds with what is written on them. */
const groups = [
  [
    ['primary', 'onPrimary'],
    ['primaryContainer', 'onPrimaryContainer'],
    ['primaryFixed', 'onPrimaryFixed'],
    ['primaryFixedDim', 'onPrimaryFixedVariant'],
  ],
  [
    ['secondary', 'onSecondary'],
    ['secondaryContainer', 'onSecondaryContainer'],
    ['secondaryFixed', 'onSecondaryFixed'],
    ['secondaryFixedDim', 'onSecondaryFixedVariant'],
  ],
  [
    ['tertiary', 'onTertiary'],
    ['tertiaryContainer', 'onTertiaryContainer'],
    ['tertiaryFixed', 'onTertiaryFixed'],
    ['tertiaryFixedDim', 'onTertiaryFixedVariant'],
  ],
  [
    ['error', 'onError'],
    ['errorContainer', 'onErrorContainer'],
    ['inverseSurface', 'onInverseSurface'],
    ['inverseSurface', 'inversePrimary'],
  ],
  [
    ['surfaceContainerLowest', 'onSurface'],
    ['surfaceContainerLow', 'onSurface'],
    ['surfaceContainer', 'onSurface'],
    ['surfaceContainerHigh', 'onSurface'],
  ],
  [
    ['surfaceContainerHighest', 'onSurface'],
    ['surfaceDim', 'onSurfaceVariant'],
    ['surface', 'onSurfaceVariant'],
    ['surfaceBright', 'destructive'],
  ],
  [
    ['success', 'surface'],
    ['successContainer', 'onSuccessContainer'],
    ['warning', 'surface'],
    ['warningContainer', 'onWarningContainer'],
  ],
  [
    ['outline', 'surface'],
    ['outlineVariant', 'onSurface'],
    ['surfaceTint', 'onPrimary'],
    ['scrim', 'outline'],
  ],
] as const

export function ColorRoles() {
  const { colorScheme } = useTheme()
  // The table mixes names from both sources, so they are merged into one object for the lookup.
  // Where both have a name, the semantic colour wins because it is spread last.
  const colors = { ...colorScheme, ...semanticColors(colorScheme) }
  // A list is keyed by its first background, which must therefore differ between groups. Within a
  // group the key needs the text role too, since `inverseSurface` occurs twice in one of them.
  return (
    <div className="color-roles">
      {groups.map((group) => (
        <ul key={group[0][0]}>
          {group.map(([background, text]) => (
            <li
              key={background + text}
              style={{ background: cssColor(colors[background]), color: cssColor(colors[text]) }}
            >
              {background}
              <code>{text}</code>
            </li>
          ))}
        </ul>
      ))}
    </div>
  )
}
