/*
 * Turns pointer events on the pane of a dock into calls on the shared `DockLens`, and into four
 * springs that deform and light the pane. A press runs from `press` through `onMove` to `onEnd`,
 * one at a time, while `hover` moves the lens for pointers other than touches between presses.
 * They convert coordinates with `locate`, which also refreshes the `bounds` and `touch` that
 * `deform`, `shine` and `layout` read, so it has to run before these are used.
 */
import { beyond, maxPullPixelsFor, pressStyles } from '../../controls/press/elastic-press.ts'
import { followPress, isPrimaryPress } from '../../gestures/follow-press.ts'
import { rubberBand } from '../../gestures/rubber-band.ts'
import { speedAt, withMove } from '../../gestures/velocity.ts'
import type { LiquidGlassGlow } from '../../glass/drawing/pane.ts'
import { DockSpring } from '../../motion/dock-spring.ts'
import { prefersReducedMotion } from '../../motion/reduced-motion.ts'
import { dockLayout } from './dock-layout.ts'
import type { DockLens } from './dock-lens.ts'

interface DockListener {
  onChosen(index: number): void
  onGlow(glow: LiquidGlassGlow): void
}

/**
 * Lets fingers and a mouse move the lens of a dock, and swell, stretch and light its pane, until the function it returns
 * is called.
 */
export function followDockPointers(pane: HTMLElement, lens: DockLens, listener: DockListener) {
  const swell = new DockSpring()
  const stretch = new DockSpring()
  const glow = new DockSpring()
  const glowSpread = new DockSpring()
  let bounds = new DOMRect()
  let touch = { x: 0, y: 0 }
  let isHovered = false
  let unfollow: (() => void) | undefined

  // With reduced motion both springs count as 0, so the pane keeps its shape while the lens still
  // follows the pointer.
  const deform = () => {
    const amount = prefersReducedMotion() ? 0 : 1
    const { width, height } = bounds
    const styles = pressStyles(width, height, amount * swell.value, 16, amount * stretch.value, 0)
    Object.assign(pane.style, styles)
  }
  // The radius grows from 28 to 112 as `glowSpread` goes from 0 to 1. Squaring makes a weak glow
  // fainter still: at 0.5 the intensity is 0.015, not 0.03.
  const shine = () => {
    const radius = 28 * (1 + 3 * glowSpread.value)
    listener.onGlow({ ...touch, radius, intensity: 0.06 * glow.value ** 2 })
  }
  for (const number of [swell, stretch]) number.follow(deform)
  for (const number of [glow, glowSpread]) number.follow(shine)

  const direction = () => (pane.matches(':dir(rtl)') ? -1 : 1)
  const layout = () => dockLayout(bounds.width - 8, lens.leans.length)
  /** The place of a pointer in items, as if the pane were at rest. */
  const locate = ({ clientX, clientY }: PointerEvent) => {
    // Measures the parent, because `deform` writes its styles to the pane itself.
    bounds = pane.parentElement!.getBoundingClientRect()
    touch = { x: clientX - bounds.left, y: clientY - bounds.top }
    const { inset, step } = layout()
    // The centre of an item gives a whole number. With a step of 80, no inset and `touch.x` at
    // 124, (124 - 4) / 80 - 0.5 is 1. The 4 is half of what `layout` takes off the width.
    return ((direction() > 0 ? touch.x : bounds.width - touch.x) - 4 - inset) / step - 0.5
  }

  const press = (down: PointerEvent) => {
    // A second finger is ignored until the first press has ended.
    if (unfollow || !isPrimaryPress(down)) return
    let moves = [down]
    let isSliding = false
    lens.press(locate(down))
    swell.headFor(1, 'press')
    glowSpread.jumpTo(0)
    glow.headFor(1, 'glowIn')
    unfollow = followPress(down, {
      onMove(move) {
        moves = withMove(moves, move)
        const place = locate(move)
        shine()
        // Once the pointer has been 18 pixels to either side, the press stays a slide, even if it
        // comes back.
        isSliding ||= Math.abs(move.clientX - down.clientX) >= 18
        if (!isSliding) return
        const limit = maxPullPixelsFor(bounds.width, bounds.height)
        stretch.headFor(rubberBand(beyond(touch.x, 0, bounds.width), limit), 'track')
        lens.slide(place)
      },
      onEnd(lift) {
        unfollow = undefined
        // The speed must reach the lens before `release`, which picks the item. It is turned from
        // pixels into items: 400 at a step of 80 is 5, or -5 from right to left.
        if (lift && isSliding) lens.fling((direction() * speedAt(lift, moves).x) / layout().step)
        const chosen = lens.release(lift !== undefined)
        glow.headFor(0, 'glowOut')
        glowSpread.headFor(1, 'glowOut')
        stretch.headFor(0, 'press')
        swell.headFor(isHovered ? 0.4 : 0, 'press')
        if (lift && isHovered) lens.hover(locate(lift))
        if (chosen !== undefined) listener.onChosen(chosen)
      },
    })
  }
  const hover = (event: PointerEvent) => {
    if (event.pointerType === 'touch') return
    // Noted during a press too, since `onEnd` needs it to choose where the swell comes to rest.
    isHovered = event.type === 'pointermove'
    if (unfollow) return
    lens.hover(isHovered ? locate(event) : undefined)
    swell.headFor(isHovered ? 0.4 : 0, 'settle')
  }

  const listening = new AbortController()
  pane.addEventListener('pointerdown', press, listening)
  pane.addEventListener('pointermove', hover, listening)
  pane.addEventListener('pointerleave', hover, listening)
  // A long press on an item shows its tooltip, and no context menu.
  pane.addEventListener('contextmenu', (event) => unfollow && event.preventDefault(), listening)
  return () => {
    listening.abort()
    unfollow?.()
    for (const number of [swell, stretch, glow, glowSpread]) number.jumpTo(0)
  }
}
