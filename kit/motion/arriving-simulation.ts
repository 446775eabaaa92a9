import type { Simulation } from './simulation.ts'

/** Ends a motion the moment it first reaches its end, before it is seen to pass it. */
export class ArrivingSimulation implements Simulation {
  readonly end: number
  readonly #motion: Simulation
  readonly #start: number

  constructor(motion: Simulation) {
    this.end = motion.end
    this.#motion = motion
    this.#start = motion.positionAt(0)
  }

  positionAt(time: number): number {
    return this.#motion.positionAt(time)
  }

  velocityAt(time: number): number {
    return this.#motion.velocityAt(time)
  }

  isDoneAt(time: number): boolean {
    if (this.#motion.isDoneAt(time)) return true
    const distance = this.#start - this.end
    return distance !== 0 && (this.positionAt(time) - this.end) * distance <= 0
  }
}
