import { Followers } from '../common/followers.ts'
import { onEachFrame } from './frame-loop.ts'
import { prefersReducedMotion } from './reduced-motion.ts'
import type { Simulation } from './simulation.ts'
import type { Spring } from './spring.ts'
import { SpringSimulation, type Tolerance } from './spring-simulation.ts'

/** A motion under way. Its times are on the page's clock and unknown until the first frame shows it. */
export interface Run {
  readonly simulation: Simulation
  startTime?: number
  frameTime?: number
}

/** A number that moves. It can be sent elsewhere at any moment and goes on from its value and its speed. */
export class AnimatedNumber {
  #value: number
  #run: Run | undefined
  #stopFrames: (() => void) | undefined
  readonly #followers = new Followers<number>()

  constructor(value = 0) {
    this.#value = value
  }

  /** The value in the latest frame. */
  get value(): number {
    return this.#value
  }

  /** In units per second; 0 at rest. */
  get velocity(): number {
    return this.#run ? this.#run.simulation.velocityAt(elapsedIn(this.#run)) : 0
  }

  /** The value at which the motion ends. */
  get end(): number {
    return this.#run ? this.#run.simulation.end : this.#value
  }

  /** Seconds since the motion began; 0 at rest. */
  get elapsed(): number {
    return this.#run ? elapsedIn(this.#run) : 0
  }

  get run(): Readonly<Run> | undefined {
    return this.#run
  }

  springTo(end: number, spring: Spring, tolerance?: Tolerance): void {
    this.play(new SpringSimulation(spring, this.#value, end, this.velocity, tolerance))
  }

  /** Moves as the simulation says from the next frame on, and rests exactly at its end. */
  play(simulation: Simulation): void {
    const latest = this.#run?.frameTime
    this.#run = { simulation, startTime: latest, frameTime: latest }
    this.#stopFrames ??= onEachFrame((time) => this.#showFrame(time))
  }

  /** Stops any motion and puts the number there at once. */
  jumpTo(value: number): void {
    this.#stopFrames?.()
    this.#stopFrames = undefined
    this.#run = undefined
    this.#show(value)
  }

  /** Calls back with the value now and in every frame that changes it, until the function it returns is called. */
  follow(follower: (value: number) => void): () => void {
    const unfollow = this.#followers.add(follower)
    follower(this.#value)
    return unfollow
  }

  #showFrame(time: number): void {
    const run = this.#run!
    run.startTime ??= time
    run.frameTime = time
    const elapsed = elapsedIn(run)
    if (prefersReducedMotion() || run.simulation.isDoneAt(elapsed)) this.jumpTo(run.simulation.end)
    else this.#show(run.simulation.positionAt(elapsed))
  }

  #show(value: number): void {
    this.#value = value
    this.#followers.tell(value)
  }
}

/** Seconds from the start of a run to its latest frame. */
function elapsedIn({ startTime = 0, frameTime = 0 }: Run): number {
  return (frameTime - startTime) / 1000
}
