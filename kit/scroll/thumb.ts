import { isInPlace, onDisplaced } from './in-place.ts'
import { placeThumb } from './track.ts'

/** The one thumb: it comes to a scroller, stays while a pointer is on it and a little longer, and fades. */
export class Thumb {
  /** The one on which it lay last. */
  scroller: Element | undefined
  readonly #element: HTMLElement
  readonly #animation: Animation
  #isHeld = false
  #stopWatching: (() => void) | undefined

  constructor(element: HTMLElement) {
    this.#element = element
    const hidden = { opacity: 0, visibility: 'hidden' }
    const shown = { opacity: 1, visibility: 'visible' }
    const offsets = [0, fading / duration, 1 - fading / duration, 1]
    this.#animation = element.animate(
      [hidden, shown, shown, hidden].map((look, index) => ({ ...look, offset: offsets[index] })),
      { duration, fill: 'both' },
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
    this.#stay()
  }

  /** While a pointer is on it. A style would not tell: to those a finger stays where it has tapped. */
  hold(isHeld: boolean): void {
    this.#isHeld = isHeld
    this.#stay()
  }

  /** Gives it all of its time again, if it shows. */
  #stay(): void {
    if (!this.#stopWatching) return
    const time = Number(this.#animation.currentTime)
    const isHeld = this.#isHeld
    // From its first moment on it can be pressed.
    const comeSoFar = Math.max(Math.min(time, fading, duration - time), 1)
    this.#animation.currentTime = isHeld ? fading : comeSoFar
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

// In milliseconds.
const fading = 250
const duration = fading + 1200 + fading
