import { rubberBand } from '../gestures/rubber-band.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { springOf } from '../motion/spring.ts'

interface DockItems {
  readonly count: number
  readonly selectedIndex: number
  readonly onSelect: (index: number) => void
}

/**
 * The lens of a dock, whose items stand in a row of equal places. It lies on the selected item, lifts under a finger,
 * follows it to another one, and is drawn out by its own speed. The style sheet draws it from `--place`, `--lift` and
 * `--jelly`, which the row is given.
 */
export class DockLens {
  readonly #row: HTMLElement
  readonly #place: AnimatedNumber
  readonly #lift = new AnimatedNumber()
  readonly #jelly = new AnimatedNumber()
  #press: AbortController | undefined

  constructor(row: HTMLElement, selectedIndex: number) {
    this.#row = row
    this.#place = new AnimatedNumber(selectedIndex)
    this.#place.follow((place) => {
      row.style.setProperty('--place', `${place}`)
      this.#drawOut()
      this.#settle()
    })
    this.#lift.follow((lift) => {
      row.style.setProperty('--lift', `${lift}`)
      this.#settle()
    })
    this.#jelly.follow((jelly) => row.style.setProperty('--jelly', `${jelly}`))
  }

  /** Goes to an item that was selected, unless a finger has the lens. */
  moveTo(index: number): void {
    if (!this.#press && this.#place.end !== index) this.#place.springTo(index, travelSpring)
  }

  /** Follows a press until it ends, and then selects the item that the lens comes to lie on. */
  follow(down: PointerEvent, { count, selectedIndex, onSelect }: DockItems): void {
    if (this.#press || !down.isPrimary || down.button !== 0) return
    const last = count - 1
    const itemAt = (place: number) => Math.round(Math.max(0, Math.min(place, last)))
    const pressed = itemAt(this.#placeOf(down.clientX, count))
    let isSliding = false
    this.#lift.springTo(1, liftSpring)
    this.#place.springTo(pressed, travelSpring)

    const slide = ({ pointerId, clientX }: PointerEvent) => {
      if (pointerId !== down.pointerId) return
      isSliding ||= Math.abs(clientX - down.clientX) >= 18
      if (!isSliding) return
      const place = this.#placeOf(clientX, count)
      const inRow = Math.max(0, Math.min(place, last))
      // Beyond either end it gives way a little.
      this.#place.springTo(inRow + rubberBand(place - inRow, 0.35), followSpring)
    }
    const release = ({ pointerId, type }: PointerEvent) => {
      if (pointerId !== down.pointerId) return
      this.end()
      const under = itemAt(this.#place.end)
      // A flick reaches the next item.
      const flick = isSliding ? Math.round(this.#place.end + this.#place.velocity / 10) - under : 0
      const chosen = type === 'pointerup' ? itemAt(under + Math.sign(flick)) : selectedIndex
      this.#place.springTo(chosen, travelSpring)
      if (chosen !== selectedIndex) onSelect(chosen)
    }
    this.#press = new AbortController()
    addEventListener('pointermove', slide, this.#press)
    addEventListener('pointerup', release, this.#press)
    addEventListener('pointercancel', release, this.#press)
  }

  /** Lets go of a press. */
  end(): void {
    this.#press?.abort()
    this.#press = undefined
  }

  /** How many items lie before a place on the screen. */
  #placeOf(x: number, count: number): number {
    const { left, right, width } = this.#row.getBoundingClientRect()
    const passed = this.#row.matches(':dir(rtl)') ? right - x : x - left
    return (passed / width) * count - 0.5
  }

  #drawOut(): void {
    const end = 0.2 * Math.tanh(Math.abs(this.#place.velocity) / 3)
    if (end !== this.#jelly.end) this.#jelly.springTo(end, jellySpring)
  }

  /** Sinks back once it was let go and has arrived. */
  #settle(): void {
    const isThere = Math.abs(this.#place.end - this.#place.value) < 0.04
    if (this.#press || !isThere || this.#lift.value < 0.975) return
    this.#lift.springTo(0, liftSpring)
  }
}

const travelSpring = springOf(400, 0.15)
const liftSpring = springOf(250)
const followSpring = { mass: 1, stiffness: 1024, damping: 57.6 }
const jellySpring = { mass: 1, stiffness: 100, damping: 8 }
