import { onEachFrame } from '../../../kit/motion/frame-loop.ts'
import { prefersReducedMotion } from '../../../kit/motion/reduced-motion.ts'
import type { SearchFrame, SearchReturn } from './frames.ts'
import { moveAfter, restingMove, type SearchMove } from './move.ts'

/** Plays the search's animations. Each starts from the current frame of the one that it interrupts. */
export class SearchMotion {
  #move: SearchMove
  #time = 0

  constructor(isOpen: boolean) {
    this.#move = restingMove(isOpen)
  }

  /** Calls `show` now and in each animation frame, until the animation has ended. Returns a function to stop it. */
  play(
    way: 'opening' | SearchReturn,
    show: (frame: SearchFrame, isDone: boolean) => void,
  ): () => void {
    const isOpening = way === 'opening'
    const isThere = this.#move.at(this.#time) === restingMove(isOpening).at(0)
    const move =
      isThere || prefersReducedMotion()
        ? restingMove(isOpening)
        : moveAfter(this.#move, this.#time, way)
    this.#move = move
    const showAt = (time: number) => {
      this.#time = time
      const isDone = move.isDoneAt(time)
      if (isDone) stop()
      show(move.at(time), isDone)
    }
    let start: number | undefined
    const stop = onEachFrame((now) => {
      start ??= now
      showAt((now - start) / 1000)
    })
    showAt(0)
    return stop
  }
}
