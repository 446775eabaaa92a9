/*
 * Paints the glass behind a menu's card: without `unfold` in its final state, with it anew for
 * each step of the unfolding.
 */
import { useLayoutEffect, useRef } from 'react'
import type { LiquidGlassPane } from '../glass/drawing/pane.ts'
import { LiquidGlass } from '../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../glass/scope.tsx'
import type { AnimatedNumber } from '../motion/animated-number.ts'
import { useTheme } from '../theme/theme.tsx'

/** The glass of a menu's card. That of the submenu on top thickens as it unfolds. */
export function CardGlass({ unfold }: { unfold: AnimatedNumber | undefined }) {
  const glass = useLiquidGlass()
  const { colorScheme } = useTheme()
  const pane = useRef<LiquidGlassPane>(null)
  useLayoutEffect(() => {
    if (!glass) return
    const { styles } = glass
    // A progress of 0.175 gives a factor of 0.5 and a radius of 17.4. The factor reaches 1 at 0.35
    // already, the radius its 24 only at 1.
    const paint = (progress: number) =>
      pane.current?.paint({
        style: styles.scale(styles.menu(colorScheme), progress / 0.35),
        rim: styles.scaleRim(styles.menuRim(colorScheme), progress / 0.35),
        radius: 16 + 8 * progress,
        shadow: 'var(--card-shadow)',
      })
    return unfold ? unfold.follow(paint) : paint(1)
  }, [glass, colorScheme, unfold])
  return <LiquidGlass ref={pane} style="menu" />
}
