import { useEffect } from 'react'
import { followPress, isPrimaryPress } from '../../gestures/follow-press.ts'
import { prefersReducedMotion } from '../../motion/reduced-motion.ts'
import type { TargetPlatform } from '../../theme/platform.ts'
import { isDisabled } from '../use-disabling.ts'

/** What a style sheet can't show of a press on something `pressable`: a flash for a key, and on Android a sparkle on ink. */
export function usePressFeedback(platform: TargetPlatform): void {
  useEffect(() => {
    const sparkles = (surface: HTMLElement) => platform === 'android' && surface.matches('.ink')
    const listening = new AbortController()
    const options = { signal: listening.signal, capture: true }

    // A label or a drag makes a click of its own out of a pointer's, which looks like that of a key.
    let isPointing = false
    const point = () => {
      isPointing = true
      setTimeout(() => {
        isPointing = false
      })
    }
    const click = (event: MouseEvent) => {
      if (event.detail > 0) return point()
      const surface = pressedBy(event)
      if (!surface || isPointing) return
      if (sparkles(surface)) sparkle(surface)
      else flash(surface)
    }
    const press = (down: PointerEvent) => {
      const surface = isPrimaryPress(down) && pressedBy(down)
      if (surface && sparkles(surface)) unlessItScrolls(down, () => sparkle(surface, down))
    }
    addEventListener('pointerdown', press, options)
    addEventListener('pointerup', point, options)
    addEventListener('click', click, options)
    return () => listening.abort()
  }, [platform])
}

function pressedBy({ target }: Event): HTMLElement | null {
  if (!(target instanceof Element) || prefersReducedMotion()) return null
  const surface = target.closest<HTMLElement>('.pressable')
  if (!surface || isDisabled(surface)) return null
  // A control within has the press to itself, unless the surface is its label.
  const isClaimed = target.closest('a, input, select, textarea, .pressable') !== surface
  return isClaimed && !surface.matches('label') ? null : surface
}

function flash(surface: HTMLElement): void {
  const filter = getComputedStyle(surface).getPropertyValue('--pressed')
  if (surface.matches('.ink') || filter === 'none')
    surface.animate({ '--press': ['10%', '0%'] }, 200)
  else surface.animate({ filter: [filter, 'none'] }, { duration: 250, easing: 'ease-in-out' })
}

function sparkle(surface: HTMLElement, pointer?: PointerEvent): void {
  import('./sparkle.ts').then(({ startSparkle }) => startSparkle(surface, pointer), reportError)
}

/** A finger means a press once it has stayed for a moment, or is lifted. */
function unlessItScrolls(down: PointerEvent, show: () => void): void {
  if (down.pointerType === 'mouse') return show()
  const timer = setTimeout(() => {
    stopFollowing()
    show()
  }, 100)
  const stopFollowing = followPress(down, {
    onEnd(lift) {
      clearTimeout(timer)
      if (lift) show()
    },
  })
}
