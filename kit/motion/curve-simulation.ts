/*
 * Plays an easing curve over a fixed time, by turning seconds into progress from 0 to 1.
 */
import type { Curve } from './curve.ts'
import { lerp } from './lerp.ts'
import type { Simulation } from './simulation.ts'

/** The way of a number along a curve in a fixed time, given in milliseconds. */
export class CurveSimulation implements Simulation {
  readonly end: number
  readonly #start: number
  readonly #curve: Curve
  readonly #seconds: number

  constructor(curve: Curve, duration: number, start: number, end: number) {
    this.end = end
    this.#start = start
    this.#curve = curve
    this.#seconds = duration / 1000
  }

  positionAt(time: number): number {
    // Also covers a duration of 0, which is done at time 0 and would otherwise divide 0 by 0.
    if (this.isDoneAt(time)) return this.end
    return lerp(this.#start, this.end, this.#curve(time / this.#seconds))
  }

  velocityAt(time: number): number {
    // The slope over 0.1 milliseconds, as a curve gives no derivative.
    const moment = 1e-4
    return this.isDoneAt(time)
      ? 0
      : (this.positionAt(time + moment) - this.positionAt(time)) / moment
  }

  isDoneAt(time: number): boolean {
    return time >= this.#seconds
  }
}
