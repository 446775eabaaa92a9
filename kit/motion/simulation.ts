/** A motion of one number as a function of time, in seconds from its start. */
export interface Simulation {
  /** The value at which the motion comes to rest. */
  readonly end: number
  positionAt(time: number): number
  /** In units per second. */
  velocityAt(time: number): number
  isDoneAt(time: number): boolean
}
