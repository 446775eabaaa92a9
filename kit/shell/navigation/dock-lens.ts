import { rubberBand } from '../../gestures/rubber-band.ts'
import { selectionClick } from '../../gestures/selection-click.ts'
import { clamp } from '../../motion/clamp.ts'
import { DockSpring } from '../../motion/dock-spring.ts'

/**
 * The lens of a dock. It lies on the selected item, lifts under a finger, follows it to another one, and is drawn out by
 * its own speed. A mouse has a faint one of its own. Places are in items: 1.5 is halfway between the second and the third.
 */
export class DockLens {
  readonly position: DockSpring
  readonly lift = new DockSpring()
  /** Wider and flatter above 0, narrower and taller below. */
  readonly jelly = new DockSpring(0, 0.003)
  readonly highlight = new DockSpring()
  readonly highlightShow = new DockSpring()
  /** How far the contents of each item lean, as a share of its width. */
  readonly leans: readonly DockSpring[]
  readonly #last: number
  #selected: number
  /** The item that a press would choose. */
  #pressed: number | undefined
  #hovered: number | undefined

  constructor(count: number, selectedIndex: number) {
    this.#last = Math.max(0, count - 1)
    this.#selected = this.#indexAt(selectedIndex)
    this.leans = Array.from({ length: count }, () => new DockSpring())
    this.position = new DockSpring(this.#selected)
    this.position.follow(() => this.#wobble())
    for (const number of [this.position, this.lift]) number.follow(() => this.#dropLift())
  }

  /** Goes to the item that is selected, unless a finger has the lens. */
  select(index: number): void {
    this.#selected = this.#indexAt(index)
    if (this.#pressed === undefined) this.position.headFor(this.#rest, 'travel')
  }

  press(place: number): void {
    this.hover(undefined)
    if (this.leans.length === 0) return
    this.#pressed = this.#indexAt(place)
    this.lift.headFor(1, 'lift')
    this.position.headFor(this.#pressed, 'travel')
  }

  slide(place: number): void {
    this.position.headFor(this.#held(place), 'follow')
    this.#pointAt(this.#indexAt(place))
  }

  /** A flick, in items per second, reaches the next item at most. */
  fling(velocity: number): void {
    if (this.#pressed === undefined) return
    const ahead = this.position.end + velocity / 10
    this.#pointAt(this.#indexAt(clamp(ahead, this.#pressed - 1, this.#pressed + 1)))
  }

  /** Returns the item that was chosen, if the press counts. */
  release(counts: boolean): number | undefined {
    const chosen = counts ? this.#pressed : undefined
    this.#pressed = undefined
    this.position.headFor(chosen ?? this.#selected, 'travel')
    this.#dropLift()
    return chosen
  }

  /** The place is undefined when the mouse has left. */
  hover(place: number | undefined): void {
    const hovered = place === undefined ? undefined : this.#held(place)
    this.#hovered = hovered
    if (hovered !== undefined) {
      const { value, end } = this.highlightShow
      if (value === 0 && end === 0) this.highlight.jumpTo(this.#leanAt(hovered))
      else this.highlight.headFor(this.#leanAt(hovered), 'hover')
    }
    this.highlightShow.headFor(hovered === undefined ? 0 : 1, 'fade')
    for (const [index, lean] of this.leans.entries()) {
      const aside = (hovered ?? index) - index
      lean.headFor(Math.abs(aside) > 0.5 ? 0 : 0.1 * aside, 'hover')
    }
    const isAtHome = this.#indexAt(this.position.end) === this.#selected
    if (isAtHome && this.#pressed === undefined) this.position.headFor(this.#rest, 'hover')
  }

  /** Where the lens rests: on the selected item, leaning toward a mouse over it. */
  get #rest(): number {
    const isHovered = this.#hovered !== undefined && this.#indexAt(this.#hovered) === this.#selected
    return isHovered ? this.#leanAt(this.#hovered!) : this.#selected
  }

  #pointAt(index: number): void {
    if (this.#pressed === undefined || index === this.#pressed) return
    this.#pressed = index
    selectionClick()
  }

  /** Limits a place to the items, with a little elasticity beyond either end. */
  #held(place: number): number {
    const within = clamp(place, 0, this.#last)
    return within + rubberBand(place - within, 0.35)
  }

  #indexAt(place: number): number {
    return Math.round(clamp(place, 0, this.#last))
  }

  #leanAt(place: number): number {
    const index = this.#indexAt(place)
    return index + (place - index) / 5
  }

  /** Stretches the lens by its speed, and squeezes it when it brakes. */
  #wobble(): void {
    const { velocity, acceleration } = this.position
    const braking = Math.max(0, -acceleration * Math.sign(velocity))
    const jelly = 0.2 * Math.tanh(Math.abs(velocity) / 3) - 0.15 * Math.tanh(braking / 25)
    this.jelly.headFor(jelly, 'jelly')
  }

  /** Lowers the lens once it is released, fully lifted and has arrived. */
  #dropLift(): void {
    const isThere = Math.abs(this.position.end - this.position.value) <= 0.04
    if (this.#pressed === undefined && isThere && this.lift.value >= 0.975) {
      this.lift.headFor(0, 'lift')
    }
  }
}
