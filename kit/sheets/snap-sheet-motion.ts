import { stopAll } from '../common/stop-all.ts'
import { isCovered } from '../gestures/on-drag.ts'
import { pullFor, rubberBand } from '../gestures/rubber-band.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { clamp } from '../motion/clamp.ts'
import type { Route } from '../routes/route.ts'
import { SheetLayout } from './sheet-layout.ts'
import { presenting, settling } from './sheet-springs.ts'
import { reachOf, stretchAbove } from './sheet-stops.ts'

const sheets = new WeakMap<Route, SnapSheetMotion>()

/** Moves the panel of a bottom sheet between its two stops, and below the lower one out of the window. */
export class SnapSheetMotion {
  readonly #panel: HTMLElement
  readonly #route: Route
  readonly #layout: SheetLayout
  readonly #height = new AnimatedNumber()
  readonly #unfollow: () => void
  /** The stop at which the sheet rests, or will. */
  #stop: 0 | 1 = 0
  /** During a drag, the height of the upper edge, and how far the drag has scrolled the content at the upper stop. */
  #held: { edge: number; scrolled: number } | undefined
  #wasHeld = false
  /** How far the sheet right above has opened, from 0 to 1. */
  #cover = 0

  constructor(panel: HTMLElement, route: Route, fitsContent: boolean) {
    this.#panel = panel
    this.#route = route
    this.#layout = new SheetLayout(panel, fitsContent)
    sheets.set(route, this)
    this.#unfollow = stopAll(
      this.#layout.follow(() => this.#fit()),
      this.#height.follow(() => this.#show()),
      route.presence.follow((presence) => this.#followRoute(presence)),
    )
    this.#layout.measureAhead()
    this.#fit()
  }

  dispose(): void {
    this.#unfollow()
    this.#height.jumpTo(this.#height.value)
    sheets.delete(this.#route)
  }

  /** Whether the sheet is at its upper stop, or on its way there. */
  get isOpen(): boolean {
    const { stops } = this.#layout
    return (this.#held?.edge ?? stops[this.#stop]) >= stops[1]
  }

  hold(): void {
    if (this.#route.isLeaving) return
    this.#layout.measureAhead()
    const { presence } = this.#route
    const [low, top] = this.#layout.stops
    const height = this.#height.value
    const pull = pullFor(Math.max(height - top, 0), stretchAbove(this.#layout.room, top))
    const edge = presence.value < 1 ? presence.value * low : Math.min(height, top) + pull
    this.#held = { edge, scrolled: 0 }
    this.#wasHeld = true
    this.dragBy(0, undefined)
  }

  /** Moves the upper edge up. Beyond the upper stop the content scrolls, and on the way down it scrolls back first. */
  dragBy(way: number, content: Element | undefined): void {
    const held = this.#held
    if (!held || this.#route.isLeaving) return
    const [low, top] = this.#layout.stops
    held.edge += way
    if (content) {
      const most = content.scrollHeight - content.clientHeight
      const edge = held.edge + held.scrolled
      held.scrolled = clamp(edge - top, 0, most)
      held.edge = Math.min(edge, top)
    }
    this.#route.presence.jumpTo(clamp(held.edge / low))
    const stretch = rubberBand(Math.max(held.edge - top, 0), stretchAbove(this.#layout.room, top))
    this.#height.jumpTo(clamp(held.edge, low, top) + stretch)
    if (content) content.scrollTop = held.scrolled
  }

  /** Ends a drag with a velocity, in pixels per second upwards. The sheet goes on to a stop, or closes. */
  release(velocity: number): void {
    const route = this.#route
    if (!this.#held || route.isLeaving) return
    const { edge } = this.#held
    const [low, top] = this.#layout.stops
    const end = Math.min(edge, this.#height.value) + velocity * 0.099
    // Halfway out of the window, whose lower part may be behind a keyboard.
    const leaves = end <= (low - this.#layout.room.keyboard) / 2 && !isCovered(this.#panel)
    this.#held = undefined
    this.#settle(edge >= low && end > (low + top) / 2 ? 1 : 0, velocity)
    if (edge < low || leaves) {
      const { presence, isFree } = route
      presence.play(presenting(presence.value, leaves && isFree ? 0 : 1, velocity / low))
    }
    if (leaves) void route.goBack()
  }

  /** Moves to the next stop up or down, if there is one. */
  step(direction: number): void {
    const stop = direction > 0 ? 1 : 0
    if (stop === this.#stop || this.#held) return
    this.#layout.measureAhead()
    this.#settle(stop, 0)
  }

  #settle(stop: 0 | 1, velocity: number): void {
    const { stops } = this.#layout
    // If the stops are equal, the sheet stays at the lower one when its content grows later.
    this.#stop = stops[1] > stops[0] ? stop : 0
    this.#height.play(settling(this.#height.value, stops[stop], velocity))
  }

  #fit(): void {
    const height = this.#height
    const end = this.#layout.stops[this.#stop]
    if (this.#held || this.#route.isLeaving) return
    if (!height.run) height.jumpTo(end)
    else if (height.end !== end) height.play(settling(height.value, end, height.velocity))
  }

  #show(): void {
    this.#layout.show(this.#height.value, this.isOpen && !this.#height.run, this.#cover)
    this.#panel.classList.toggle('open', this.isOpen)
    this.#coverSheetBelow()
  }

  #followRoute(presence: number): void {
    this.#coverSheetBelow()
    // A closing sheet keeps its height.
    if (this.#route.isLeaving && this.#height.run) this.#height.jumpTo(this.#height.value)
    if (!this.#wasHeld || this.#route.isLeaving) return
    // Keeps the footer in view while the sheet is dragged down.
    const overhang = (1 - presence) * this.#layout.stops[0]
    this.#panel.style.setProperty('--sheet-overhang', `${overhang}px`)
  }

  #coverSheetBelow(): void {
    const route = this.#route
    const below = route.below && sheets.get(route.below)
    const cover = route.presence.value * reachOf(this.#layout.room, this.#height.value)
    if (!below || below.#cover === cover) return
    below.#cover = cover
    below.#show()
  }
}
