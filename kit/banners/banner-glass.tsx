/*
 * Draws the glass behind a banner, or nothing where no glass is in use.
 */
import { semanticColors } from '../color/semantic-colors.ts'
import { LiquidGlass } from '../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../glass/scope.tsx'
import { useTheme } from '../theme/theme.tsx'
import type { BannerLevel } from './banner-queue.ts'

/** The glass pane of a banner, in the colour of its level. */
export function BannerGlass({ level }: { level: BannerLevel }) {
  const glass = useLiquidGlass()
  const { colorScheme } = useTheme()
  if (!glass) return null
  const colors = { ...colorScheme, ...semanticColors(colorScheme) }
  // An `info` banner passes no fill. The other levels name their colour by the level followed by
  // `Container`.
  const fill = level === 'info' ? undefined : colors[`${level}Container`]
  return <LiquidGlass style={glass.styles.banner(colorScheme, fill)} radius={24} shadow={shadow} />
}

/**
 * Takes the colour of the `--shadow` variable at 4% opacity.
 */
const shadow = '0 2px 12.5px rgb(from var(--shadow) r g b / 0.04)'
