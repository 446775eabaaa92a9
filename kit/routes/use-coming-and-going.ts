import { useEffectEvent, useLayoutEffect } from 'react'
import type { Simulation } from '../motion/simulation.ts'
import type { Tolerance } from '../motion/spring-simulation.ts'
import { useRoute } from './route-context.ts'

/** Moves the route around in when it has opened, and out when it leaves: to 1 and to 0. */
export function useComingAndGoing(motionTo: (end: 0 | 1) => Simulation): void {
  const { route, isLeaving } = useRoute()
  const moveTo = useEffectEvent((end: 0 | 1) => {
    // Who has drawn it away has also sent it on its way.
    if (route.presence.end !== end) route.presence.play(motionTo(end))
  })
  useLayoutEffect(() => {
    if (isLeaving) return moveTo(0)
    // It sets out after its first frame, which may take long and would swallow a part of the way.
    const firstFrame = new Promise(requestAnimationFrame)
    void Promise.all([firstFrame, route.whenReady()]).then(() => !route.isLeaving && moveTo(1))
  }, [route, isLeaving])
}

/** When the spring of a route counts as at rest. */
export const presenceTolerance: Tolerance = { distance: 0.001, velocity: 0.01 }
