import type { Simulation } from './simulation.ts'

/** The motion of a fling, slowed down by friction. */
export class FrictionSimulation implements Simulation {
  readonly end: number
  readonly #velocity: number

  constructor(start: number, velocity: number) {
    this.end = start + velocity / friction
    this.#velocity = velocity
  }

  positionAt(time: number): number {
    return this.end - this.velocityAt(time) / friction
  }

  velocityAt(time: number): number {
    return this.#velocity * Math.exp(-friction * time)
  }

  isDoneAt(time: number): boolean {
    return Math.abs(this.velocityAt(time)) < 1
  }
}

/** Each millisecond leaves 0.998 of the velocity. */
const friction = -1000 * Math.log(0.998)
