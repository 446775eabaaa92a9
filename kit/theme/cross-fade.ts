import { useLayoutEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { prefersReducedMotion } from '../motion/reduced-motion.ts'
import type { ThemeData } from './theme-data.ts'
import './cross-fade.css'

/** The theme to show: the old one until the browser has taken a picture of it, from which the new one then fades in. */
export function useThemeCrossFade(wanted: ThemeData): ThemeData {
  const [shown, setShown] = useState(wanted)
  // No press reaches the page during a fade, so there is none for a theme that looks the same.
  const differs = wanted !== shown && JSON.stringify(wanted) !== JSON.stringify(shown)
  const fades = differs && canFade()
  if (differs && !fades) setShown(wanted)
  useLayoutEffect(() => {
    if (!fades) return
    let isWanted = true
    const fade = document.startViewTransition(() => {
      if (isWanted) flushSync(() => setShown(wanted))
    })
    // The next theme or a new size of the window ends a fade early. The theme is shown all the same.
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
