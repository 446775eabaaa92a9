import { useLayoutEffect, useRef } from 'react'
import type { LiquidGlassPane } from '../../glass/drawing/pane.ts'
import { LiquidGlass } from '../../glass/liquid-glass.tsx'
import { useLiquidGlass } from '../../glass/scope.tsx'
import type { AnimatedNumber } from '../../motion/animated-number.ts'
import { useTheme } from '../../theme/theme.tsx'

interface GlassLensProps {
  /** The lens itself, or the pane that refracts the items in it, which only the best quality has. */
  part: 'lens' | 'lensContent'
  lift: AnimatedNumber
}

/** The glass that the lens of a dock turns into as it lifts. */
export function GlassLens({ part, lift }: GlassLensProps) {
  const glass = useLiquidGlass()
  const { colorScheme } = useTheme()
  const pane = useRef<LiquidGlassPane>(null)
  const shows = part === 'lens' || glass?.quality === 'ultra'
  useLayoutEffect(() => {
    if (!glass || !shows) return
    const preset = glass.styles[part](colorScheme)
    // The style sheet brightens the items; a second pane would do it to the page as well.
    const style = part === 'lens' ? preset : { ...preset, brightness: 1 }
    const shade = part === 'lens' ? (colorScheme.brightness === 'dark' ? 0.165 : 0.055) : 0
    return lift.follow((share) =>
      pane.current?.paint({
        style: glass.styles.scale(style, share),
        shadow: `0 8px 6.8px rgb(from var(--shadow) r g b / ${shade * share})`,
      }),
    )
  }, [glass, shows, part, lift, colorScheme])
  return <div className="lens glass-lens">{shows && <LiquidGlass ref={pane} style={part} />}</div>
}
