import type { Simulation } from '../../motion/simulation.ts'
import { springOf } from '../../motion/spring.ts'
import { SpringSimulation } from '../../motion/spring-simulation.ts'
import type { ContainerFrame } from './frame.ts'

type Place = Pick<ContainerFrame, 'x' | 'y' | 'scale'>

/**
 * The closing motion of a page after a drag. Its presence falls to 0, while its centre and its scale follow those of
 * the element it came from, which moves with that presence.
 */
export class ContainerChase implements Simulation {
  readonly end = 0
  readonly #morph: Simulation
  /** The place at each time step, computed ahead, as `followWithStyles` needs the length of the motion. */
  readonly #places: Place[] = []

  constructor(start: Place, velocity: Place, targetAt: (presence: number) => Place) {
    this.#morph = new SpringSimulation(springOf(400), 1, 0)
    const place = { x: start.x, y: start.y, scale: start.scale }
    const speed = { x: velocity.x, y: velocity.y, scale: velocity.scale }
    for (let isOver = false; !isOver && this.#places.length < maxSteps; ) {
      this.#places.push({ ...place })
      const time = this.#places.length * step
      const target = targetAt(this.#morph.positionAt(time))
      isOver = this.#morph.isDoneAt(time)
      for (const { part, spring, near, slow } of chases) {
        const distance = place[part] - target[part]
        speed[part] -= (spring.stiffness * distance + spring.damping * speed[part]) * step
        place[part] += speed[part] * step
        isOver &&= Math.abs(distance) < near && Math.abs(speed[part]) < slow
      }
    }
  }

  placeAt(time: number): Place {
    return this.#places[Math.floor(time / step)] ?? this.#places.at(-1)!
  }

  positionAt(time: number): number {
    return this.#morph.positionAt(time)
  }

  velocityAt(time: number): number {
    return this.#morph.velocityAt(time)
  }

  isDoneAt(time: number): boolean {
    return time >= this.#places.length * step
  }
}

/** The time step in seconds. */
const step = 1 / 480
const maxSteps = 3 / step

const chases = [
  { part: 'x', spring: springOf(450, 0.18), near: 0.05, slow: 0.5 },
  { part: 'y', spring: springOf(450, 0.18), near: 0.05, slow: 0.5 },
  { part: 'scale', spring: springOf(420, 0.2), near: 0.0001, slow: 0.001 },
] as const
