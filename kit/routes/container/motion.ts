import { AnimatedNumber } from '../../motion/animated-number.ts'
import { ArrivingSimulation } from '../../motion/arriving-simulation.ts'
import type { Simulation } from '../../motion/simulation.ts'
import { springOf } from '../../motion/spring.ts'
import { SpringSimulation } from '../../motion/spring-simulation.ts'
import type { Route } from '../route.ts'
import { presenceTolerance } from '../use-coming-and-going.ts'
import { ContainerChase } from './chase.ts'
import {
  between,
  type ContainerFrame,
  edgewise,
  frameOf,
  progressOf,
  recededFrame,
  wholeFrame,
} from './frame.ts'
import type { ContainerView } from './view.ts'

/** Controls the frame of a page that grows out of an element: while it opens, is dragged, returns and closes. */
export class ContainerMotion {
  readonly #route: Route
  readonly #view: ContainerView
  readonly #unfollow: () => void
  /** Returns the page's frame in the current motion, by how far the page is open (0 to 1). */
  #frameAt = (presence: number) => this.#opening(presence)
  /** The frame to which the page was dragged, and its velocity at the release. */
  #dragged: { frame: ContainerFrame; velocity: ContainerFrame } | undefined
  /** The share of the drag that is left while the page returns to its place. */
  readonly #distance = new AnimatedNumber()

  constructor(route: Route, view: ContainerView) {
    this.#route = route
    this.#view = view
    this.#unfollow = route.presence.follow((presence) => {
      if (route.isSettled) view.showAtRest()
      else view.show(this.#frameAt(presence), presence, route.isLeaving)
    })
    this.#distance.follow((distance) => {
      if (!this.#dragged || route.isLeaving) return
      if (distance === 0) this.#dragged = undefined
      // Just below 1, since a dragged page is fully visible, but not at rest.
      route.presence.jumpTo(distance === 0 ? 1 : 0.999999)
    })
  }

  dispose(): void {
    this.#unfollow()
    this.#dragged = undefined
    this.#distance.jumpTo(0)
    this.#view.restoreSource()
  }

  get isDragged(): boolean {
    return this.#dragged !== undefined
  }

  dragTo(frame: ContainerFrame): void {
    this.#dragged = { frame, velocity: frameOf(() => 0) }
    this.#frameAt = () => between(wholeFrame(this.#view.size), frame, this.#distance.value)
    this.#route.dragProgress = progressOf(frame)
    this.#distance.jumpTo(1)
  }

  /** Ends a drag. The page returns to its place unless it is closed. */
  release(velocity: ContainerFrame): void {
    if (!this.#dragged) return
    this.#dragged.velocity = velocity
    this.#route.dragProgress = null
    this.#distance.springTo(0, springOf(250))
  }

  open(): Simulation {
    const { value } = this.#route.presence
    const speed = (1 - value) * openingSpring.stiffness * 0.016
    return new ArrivingSimulation(
      new SpringSimulation(openingSpring, value, 1, speed, presenceTolerance),
    )
  }

  close(): Simulation {
    const { value, velocity } = this.#route.presence
    const shown = this.#route.isSettled ? undefined : this.#frameAt(value)
    this.#route.dragProgress = null
    this.#view.measure()
    if (this.#dragged) return this.#chase(shown!, this.#dragged.velocity)
    // A page that is closed while it opens continues from its current frame.
    const cut = this.#closing(value)
    this.#frameAt = (share) => {
      const frame = this.#closing(share)
      if (!shown || value === 0) return frame
      return frameOf((part) => frame[part] + ((shown[part] - cut[part]) * share) / value)
    }
    return new ArrivingSimulation(
      new SpringSimulation(closingSpring, value, 0, velocity, presenceTolerance),
    )
  }

  #chase(start: ContainerFrame, velocity: ContainerFrame): Simulation {
    const { presence } = this.#route
    const chase = new ContainerChase(start, velocity, (share) => this.#closedAt(share))
    this.#frameAt = (share) => {
      const place = chase.placeAt(presence.run ? presence.elapsed : Infinity)
      return { ...this.#opening(share), ...place }
    }
    return chase
  }

  #opening(presence: number): ContainerFrame {
    return between(this.#closedAt(presence), wholeFrame(this.#view.size), presence)
  }

  #closing(presence: number): ContainerFrame {
    return edgewise(this.#closedAt(presence), wholeFrame(this.#view.size), presence)
  }

  /** The frame of the element that the page came from. If that is gone, the page only fades. */
  #closedAt(presence: number): ContainerFrame {
    const { size, closed } = this.#view
    if (!closed) return wholeFrame(size)
    return recededFrame(size, closed, this.#route.below?.kind === 'page' ? presence : 0)
  }
}

const openingSpring = springOf(340)
const closingSpring = springOf(340, 0.08)
