import { onEachFrame } from '../../../kit/motion/frame-loop.ts'
import { prefersReducedMotion } from '../../../kit/motion/reduced-motion.ts'
import type { SearchFrame, SearchReturn } from './frames.ts'
import { moveAfter, restingMove, type SearchMove } from './move.ts'

/** Plays the moves of a search, each from where the one before it is. */
export class SearchMotion {
  #move: SearchMove
  #time = 0

  constructor(isOpen: boolean) {
    this.#move = restingMove(isOpen)
  }

  /** Shows a frame now and in every frame that follows, until the move is done or the function it returns is called. */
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
