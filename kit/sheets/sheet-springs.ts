import { clamp } from '../motion/clamp.ts'
import { SpringSimulation, type Tolerance } from '../motion/spring-simulation.ts'

/** The angular frequency of a bottom sheet's springs. */
const frequency = Math.sqrt(1000 / 3)

/** The motion to a detent, with a slight bounce after a fling. */
export function settling(start: number, end: number, velocity: number): SpringSimulation {
  return thrown(start, end, velocity, 0.2, { distance: 0.5, velocity: 10 })
}

/** The motion into the window or out of it, from 0 to 1 or back. */
export function presenting(start: number, end: number, velocity: number): SpringSimulation {
  return thrown(start, end, velocity, 0, { distance: 0.001, velocity: 0.02 })
}

/** A velocity toward the end counts, within bounds. One in another direction doesn't. */
function thrown(
  start: number,
  end: number,
  velocity: number,
  bounce: number,
  tolerance: Tolerance,
): SpringSimulation {
  const usual = frequency * (end - start)
  const force = usual === 0 ? 0 : clamp(velocity / usual, 0, 0.75)
  const damping = 2 * frequency * (1 - bounce * Math.min(force / 0.3, 1))
  const spring = { mass: 1, stiffness: frequency ** 2, damping }
  return new SpringSimulation(spring, start, end, force * usual, tolerance)
}
