/*
 * Turns a sideways drag on a route's panel into changes of its presence, which is 1 when it is
 * open and 0 when it is gone. While the finger moves, a follower leads the presence after it; on
 * release, a spring takes over from the current value and speed.
 */
import { useLayoutEffect } from 'react'
import { stopAll } from '../common/stop-all.ts'
import { DragFollower } from '../gestures/drag-follower.ts'
import { isCovered, onDrag } from '../gestures/on-drag.ts'
import { rubberBand } from '../gestures/rubber-band.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { ArrivingSimulation } from '../motion/arriving-simulation.ts'
import { clamp } from '../motion/clamp.ts'
import { springOf } from '../motion/spring.ts'
import { SpringSimulation } from '../motion/spring-simulation.ts'
import type { Route } from './route.ts'
import { useRoute } from './route-context.ts'

/**
 * Lets a person drag the current route back to the side from which it came, from anywhere on its panel. It closes when
 * it is dragged far enough, or flung.
 */
export function useDragBack(isAllowed: boolean): void {
  const { route, panel } = useRoute()
  useLayoutEffect(
    () => (isAllowed ? dragBack(panel.current!, route) : undefined),
    [isAllowed, route, panel],
  )
}

function dragBack(panel: HTMLElement, route: Route): () => void {
  const { presence } = route
  let towardEnd = 1
  let width = 0
  let pull = 0
  const follower = new DragFollower(({ x }) => route.isLeaving || presence.jumpTo(1 - x / width))
  const stopDragging = onDrag(panel, {
    fingerSlop: 30,
    accepts({ x, y }, { target }) {
      towardEnd = getComputedStyle(panel).direction === 'rtl' ? -1 : 1
      // A route with another one over it can't be dragged.
      if (route.above) return false
      return x * towardEnd > Math.abs(y) && !scrollerAround(target as Element, 'x', panel)
    },
    onStart() {
      width = panel.clientWidth
      // Picks the route up where it is: at a presence of 0.75 and a width of 400, the pull begins
      // at 100.
      pull = (1 - presence.value) * width
      follower.startAt({ x: pull, y: 0 })
    },
    onMove({ x }) {
      pull += x * towardEnd
      const place = pull > 0 ? Math.min(pull, width) : rubberBand(pull, width / 2)
      follower.moveTo({ x: place, y: 0 })
    },
    onEnd({ x }) {
      follower.stop()
      if (route.isLeaving) return
      const speed = (x * towardEnd) / width
      // A pull of 0.3 widths at 0.5 widths per second gives 0.475, which is enough. Without speed
      // it takes 0.4665.
      const leaves = !isCovered(panel) && pull / width + 0.35 * speed >= 0.4665
      // A route that isn't free springs back to 1, though `goBack` is still called below.
      const end = leaves && route.isFree ? 0 : 1
      // The presence falls as the pull grows, hence the minus.
      const motion = new SpringSimulation(releaseSpring, presence.value, end, -releaseSpeed(speed))
      presence.play(end === 0 ? new ArrivingSimulation(motion) : motion)
      if (leaves) void route.goBack()
    },
  })
  return stopAll(stopDragging, () => follower.stop())
}

const releaseSpring = springOf(300, 0.15)

/** In widths per second. A route that is flung moves faster than the finger did. */
function releaseSpeed(speed: number): number {
  return speed * (1 + 3.25 * clamp((speed - 1) / 0.5))
}
