/*
 * Puts a glass pane into an alert while liquid glass is on, with a rim chosen by the theme's
 * brightness, and otherwise renders nothing.
 */
import { LiquidGlass } from '../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../glass/scope.tsx'
import { useTheme } from '../theme/theme.tsx'

export function AlertGlass() {
  const glass = useLiquidGlass()
  const rim = rims[useTheme().colorScheme.brightness]
  return (
    glass && <LiquidGlass style="alert" radius={34} rim={rim} shadow={glass.styles.menuShadows()} />
  )
}

const rims = {
  light: { lineEdge: 0.35, lineCorner: 0.22, lineMiddle: 0.12, shine: 0.16 },
  dark: { lineEdge: 0.75, lineCorner: 0.1, lineMiddle: 0.03, shine: 0.22 },
}
