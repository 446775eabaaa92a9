import { AnimatedNumber } from './animated-number.ts'
import { type Spring, springOf } from './spring.ts'

/** The springs of the dock and of elastic controls, by use. */
const dockSprings = {
  press: { mass: 1, stiffness: 311, damping: 20.915337817018397 },
  jelly: { mass: 1, stiffness: 100, damping: 8 },
  follow: { mass: 1, stiffness: 1024, damping: 57.6 },
  hover: springOf(260, 0.18),
  lift: springOf(250),
  settle: springOf(500, 0.32),
  track: springOf(120),
  fade: springOf(200),
  travel: springOf(400, 0.15),
  glowOut: springOf(500),
  glowIn: springOf(100),
} satisfies Record<string, Spring>

/** A number that moves on `dockSprings`, and rests as soon as its motion is too small to be seen. */
export class DockSpring extends AnimatedNumber {
  readonly #rest: number
  #spring: Spring = dockSprings.press

  /** `rest` is the distance from its end at which the number counts as there. */
  constructor(value = 0, rest = 0.001) {
    super(value)
    this.#rest = rest
  }

  /** In units per second squared; 0 at rest. */
  get acceleration(): number {
    const { mass, stiffness, damping } = this.#spring
    return (stiffness * (this.end - this.value) - damping * this.velocity) / mass
  }

  /** Starts the motion to a new end. Does nothing if the number is there or on its way already. */
  headFor(end: number, name: keyof typeof dockSprings): void {
    if (end === this.end) return
    this.#spring = dockSprings[name]
    const velocity = this.#rest * Math.sqrt(this.#spring.stiffness / this.#spring.mass)
    this.springTo(end, this.#spring, { distance: this.#rest, velocity })
  }
}
