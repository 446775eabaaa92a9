import type { Simulation } from './simulation.ts'
import { type Spring, type SpringMotion, springMotion } from './spring.ts'

/** How near its end and how slow a spring must be to count as at rest. */
export interface Tolerance {
  readonly distance: number
  readonly velocity: number
}

const defaultTolerance: Tolerance = { distance: 0.001, velocity: 0.001 }

/** A number on its way to the end of a spring. Once it is at rest, it is exactly there. */
export class SpringSimulation implements Simulation {
  readonly end: number
  readonly #motion: SpringMotion
  readonly #tolerance: Tolerance

  constructor(
    spring: Spring,
    start: number,
    end: number,
    velocity = 0,
    tolerance: Tolerance = defaultTolerance,
  ) {
    this.end = end
    this.#motion = springMotion(spring, start - end, velocity)
    this.#tolerance = tolerance
  }

  positionAt(time: number): number {
    return this.isDoneAt(time) ? this.end : this.end + this.#motion.positionAt(time)
  }

  velocityAt(time: number): number {
    return this.isDoneAt(time) ? 0 : this.#motion.velocityAt(time)
  }

  isDoneAt(time: number): boolean {
    return (
      Math.abs(this.#motion.positionAt(time)) < this.#tolerance.distance &&
      Math.abs(this.#motion.velocityAt(time)) < this.#tolerance.velocity
    )
  }
}
