import { isInPlace, onDisplaced } from './in-place.ts'
import { placeThumb } from './track.ts'

/** The scrollbar's thumb. It appears on a scroller, stays while a pointer is on it and a little longer, and fades. */
export class Thumb {
  /** The scroller on which the thumb was shown last. */
  scroller: Element | undefined
  readonly #element: HTMLElement
  readonly #animation: Animation
  #isHeld = false
  #stopWatching: (() => void) | undefined

  constructor(element: HTMLElement) {
    this.#element = element
    const hidden = { opacity: 0, visibility: 'hidden' }
    const shown = { opacity: 1, visibility: 'visible' }
    const offsets = [0, fadeMs / durationMs, 1 - fadeMs / durationMs, 1]
    this.#animation = element.animate(
      [hidden, shown, shown, hidden].map((look, index) => ({ ...look, offset: offsets[index] })),
      { duration: durationMs, fill: 'both' },
    )
    this.#animation.onfinish = () => this.#unwatch()
    this.#animation.finish()
  }

  showOn(scroller: Element): void {
    if (scroller !== this.scroller || !this.#stopWatching) {
      if (!isInPlace(scroller)) return
      this.#unwatch()
      this.scroller = scroller
      this.#stopWatching = onDisplaced(scroller, () => this.hide())
    }
    placeThumb(this.#element, scroller)
    this.#restart()
  }

  /** Keeps the thumb visible while a pointer is on it. `:hover` would not do, since it stays after a tap. */
  hold(isHeld: boolean): void {
    this.#isHeld = isHeld
    this.#restart()
  }

  /** Restarts the time until the thumb fades, if it shows. */
  #restart(): void {
    if (!this.#stopWatching) return
    const time = Number(this.#animation.currentTime)
    const isHeld = this.#isHeld
    // At 0 the thumb would be hidden, and could not be pressed.
    const fadedIn = Math.max(Math.min(time, fadeMs, durationMs - time), 1)
    this.#animation.currentTime = isHeld ? fadeMs : fadedIn
    if (isHeld) this.#animation.pause()
    else this.#animation.play()
  }

  hide(): void {
    this.#unwatch()
    this.#animation.finish()
  }

  #unwatch(): void {
    this.#stopWatching?.()
    this.#stopWatching = undefined
  }
}

const fadeMs = 250
const durationMs = fadeMs + 1200 + fadeMs
