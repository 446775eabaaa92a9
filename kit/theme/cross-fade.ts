import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { mixColors } from '../color/adjust-color.ts'
import type { ColorScheme } from '../color/color-scheme.ts'
import { prefersReducedMotion } from '../motion/reduced-motion.ts'
import type { ThemeData } from './theme-data.ts'
import './cross-fade.css'

/** The theme to show: the old one until the browser has taken a snapshot of it, over which the new one fades in. */
export function useThemeCrossFade(wanted: ThemeData): ThemeData {
  const [shown, setShown] = useState(wanted)
  // The page gets no pointer events during a fade, so there is none for a theme that looks the same.
  const differs = wanted !== shown && JSON.stringify(wanted) !== JSON.stringify(shown)
  const fades = differs && canFade()
  if (differs && !fades) setShown(wanted)
  const pictured = useRef(shown)
  // A new fade ends a running one, and its snapshot has the page alone: so the page takes the mixed colours first.
  const holdColors = useEffectEvent(() => {
    const share = shareFaded()
    pictured.current = share === undefined ? shown : themeBetween(pictured.current, shown, share)
    setShown(pictured.current)
  })
  useLayoutEffect(() => {
    if (!fades) return
    holdColors()
    let isWanted = true
    const fade = document.startViewTransition(() => {
      if (isWanted) flushSync(() => setShown(wanted))
    })
    // Rejects when the next theme or a resized window ends a fade early. The theme is shown all the same.
    fade.ready.catch(() => {})
    return () => {
      isWanted = false
    }
  }, [wanted, fades])
  return shown
}

function canFade(): boolean {
  return 'startViewTransition' in document && !document.hidden && !prefersReducedMotion()
}

/** The progress of the running fade, if there is one. */
function shareFaded(): number | undefined {
  const effects = document.getAnimations().map(({ effect }) => effect as KeyframeEffect)
  const fade = effects.find(({ pseudoElement }) => pseudoElement === '::view-transition-new(root)')
  return fade?.getComputedTiming().progress ?? undefined
}

function themeBetween(from: ThemeData, to: ThemeData, share: number): ThemeData {
  const nearer = share < 0.5 ? from : to
  const mix = (first: ColorScheme, second: ColorScheme): ColorScheme => {
    const mixed = { ...first, brightness: nearer.colorScheme.brightness }
    for (const role of Object.keys(first) as (keyof ColorScheme)[])
      if (role !== 'brightness') mixed[role] = mixColors(first[role], second[role], share)
    return mixed
  }
  const elevated = (theme: ThemeData) => theme.elevatedColorScheme ?? theme.colorScheme
  return {
    ...nearer,
    colorScheme: mix(from.colorScheme, to.colorScheme),
    elevatedColorScheme: mix(elevated(from), elevated(to)),
  }
}
