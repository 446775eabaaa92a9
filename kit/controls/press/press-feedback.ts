import { useEffect } from 'react'
import { followPress, isPrimaryPress } from '../../gestures/follow-press.ts'
import { prefersReducedMotion } from '../../motion/reduced-motion.ts'
import type { TargetPlatform } from '../../theme/platform.ts'
import { isDisabled } from '../use-disabling.ts'

/** The effects on `.pressable` elements that CSS can't do: a flash for a keyboard click, on Android a sparkle on ink. */
export function usePressFeedback(platform: TargetPlatform): void {
  useEffect(() => {
    const sparkles = (surface: HTMLElement) => platform === 'android' && surface.matches('.ink')
    const listening = new AbortController()
    const options = { signal: listening.signal, capture: true }

    // A label or a drag follows a pointer's click with a synthetic one, which looks like a click by keyboard.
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
  // A press on a control inside the surface is not the surface's, unless that is the control's label.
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

/** Waits until a finger has stayed for 100 ms or is lifted, since it may begin to scroll. */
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
