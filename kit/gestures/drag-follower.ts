import type { Offset } from '../common/geometry.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { springOf } from '../motion/spring.ts'

/** Follows a pointer by a stiff spring, so that a dragged element moves smoothly even if the events come unevenly. */
export class DragFollower {
  readonly #x = new AnimatedNumber()
  readonly #y = new AnimatedNumber()
  #isFollowing = false

  constructor(onFollow: (place: Offset) => void) {
    const tell = () => this.#isFollowing && onFollow(this.place)
    this.#x.follow(tell)
    this.#y.follow(tell)
  }

  get place(): Offset {
    return { x: this.#x.value, y: this.#y.value }
  }

  /** In pixels per second. */
  get velocity(): Offset {
    return { x: this.#x.velocity, y: this.#y.velocity }
  }

  startAt(place: Offset): void {
    this.#x.jumpTo(place.x)
    this.#isFollowing = true
    this.#y.jumpTo(place.y)
  }

  moveTo({ x, y }: Offset, spring = followSpring): void {
    if (x !== this.#x.end) this.#x.springTo(x, spring)
    if (y !== this.#y.end) this.#y.springTo(y, spring)
  }

  stop(): void {
    this.#isFollowing = false
    for (const number of [this.#x, this.#y]) number.jumpTo(number.value)
  }
}

const followSpring = springOf(80, 0.15)
