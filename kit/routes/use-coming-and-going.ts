import { useEffectEvent, useLayoutEffect } from 'react'
import type { Simulation } from '../motion/simulation.ts'
import type { Tolerance } from '../motion/spring-simulation.ts'
import { useRoute } from './route-context.ts'

/** Plays the opening and the closing transition of the current route, by moving its presence to 1 and to 0. */
export function useComingAndGoing(motionTo: (end: 0 | 1) => Simulation): void {
  const { route, isLeaving } = useRoute()
  const moveTo = useEffectEvent((end: 0 | 1) => {
    // A drag that closes the route has started the motion already.
    if (route.presence.end !== end) route.presence.play(motionTo(end))
  })
  useLayoutEffect(() => {
    if (isLeaving) return moveTo(0)
    // Starts after the first frame, which may take so long that a part of the motion would be skipped.
    const firstFrame = new Promise(requestAnimationFrame)
    void Promise.all([firstFrame, route.whenReady()]).then(() => !route.isLeaving && moveTo(1))
  }, [route, isLeaving])
}

/** The tolerance at which the spring of a route counts as at rest. */
export const presenceTolerance: Tolerance = { distance: 0.001, velocity: 0.01 }
