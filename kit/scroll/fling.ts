import { AnimatedNumber } from '../motion/animated-number.ts'
import { FrictionSimulation } from '../motion/friction-simulation.ts'
import { prefersReducedMotion } from '../motion/reduced-motion.ts'

/** Scrolls on at a velocity in pixels per second, until it has slowed down, reaches the end or the person scrolls. */
export function fling(scroller: Element, axis: 'x' | 'y', velocity: number): void {
  if (Math.abs(velocity) < 50 || prefersReducedMotion()) return
  const side = axis === 'x' ? 'scrollLeft' : 'scrollTop'
  const way = new AnimatedNumber()
  const flying = new AbortController()
  let gone = 0
  const stop = () => {
    flying.abort()
    unfollow()
    way.jumpTo(gone)
  }
  way.play(new FrictionSimulation(0, velocity))
  // In relative steps, as a long list corrects its scroll position while it measures its items.
  const unfollow = way.follow((value) => {
    const step = Math.round(value - gone)
    const before = scroller[side]
    scroller[side] += step
    gone += step
    if (!way.run || (step !== 0 && scroller[side] === before)) stop()
  })
  for (const type of ['pointerdown', 'wheel', 'keydown']) {
    addEventListener(type, stop, { signal: flying.signal, capture: true, passive: true })
  }
}
