import { clamp } from '../motion/clamp.ts'
import { SpringSimulation, type Tolerance } from '../motion/spring-simulation.ts'

/** How fast the springs of a bottom sheet are by themselves, for each pixel that they have to go. */
const ownSpeed = Math.sqrt(1000 / 3)

/** The way to a detent. Who throws the sheet there sees it swing a little. */
export function settling(start: number, end: number, velocity: number): SpringSimulation {
  return thrown(start, end, velocity, 0.2, { distance: 0.5, velocity: 10 })
}

/** The way into the window or out of it, from 0 to 1 or back. */
export function presenting(start: number, end: number, velocity: number): SpringSimulation {
  return thrown(start, end, velocity, 0, { distance: 0.001, velocity: 0.02 })
}

/** A throw toward the end counts, within bounds. One that leads elsewhere doesn't. */
function thrown(
  start: number,
  end: number,
  velocity: number,
  swing: number,
  tolerance: Tolerance,
): SpringSimulation {
  const usual = ownSpeed * (end - start)
  const force = usual === 0 ? 0 : clamp(velocity / usual, 0, 0.75)
  const damping = 2 * ownSpeed * (1 - swing * Math.min(force / 0.3, 1))
  const spring = { mass: 1, stiffness: ownSpeed ** 2, damping }
  return new SpringSimulation(spring, start, end, force * usual, tolerance)
}
