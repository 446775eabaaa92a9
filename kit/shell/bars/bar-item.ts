/*
 * Takes the body of a bar's item out of its moving page into the top layer, fades it there, and
 * returns it to its slot. Route changes move the presence number; that number and the glyph swap
 * redraw the body, and a change in whether it should be lifted asks for an arrangement. The set
 * and flag shared by all items let one microtask measure every slot before lifting, and pair an
 * item with the one it replaces.
 */
import { AnimatedNumber } from '../../motion/animated-number.ts'
import { clamp } from '../../motion/clamp.ts'
import { prefersReducedMotion } from '../../motion/reduced-motion.ts'
import { springOf } from '../../motion/spring.ts'
import { type BarItems, barItems } from '../../routes/bar-items.ts'
import { measureAtRest } from '../../routes/measure-at-rest.ts'
import type { Route } from '../../routes/route.ts'
import { followRoutes } from '../../routes/route-motion.ts'
import { GlyphSwap, presenceSpring } from './glyph-swap.ts'

/**
 * An `item`, which is a button or a group of them, always stays in place. A `title`, a `foot` and the dock (`held`) slide
 * with their page, and stay in place only while the page grows or shrinks.
 */
export type PresenceKind = 'item' | 'title' | 'foot' | 'held'

/** Animates the body of a `BarItemPresence` while its route moves. Meanwhile the body is in the browser's top layer. */
export class BarItem {
  static readonly #live = new Set<BarItem>()
  static #isArranging = false

  readonly #slot: HTMLElement
  readonly #body: HTMLElement
  readonly #kind: PresenceKind
  readonly #route: Route
  readonly #presence: AnimatedNumber
  readonly #swap: GlyphSwap
  readonly #unfollow: () => void
  #motion: BarItems
  #isLifted = false
  /**
   * Set when a lifted body must return to its slot once, so that the slot gets its natural size
   * before it is measured again.
   */
  #isStale = false

  constructor(slot: HTMLElement, kind: PresenceKind, route: Route) {
    this.#slot = slot
    this.#body = slot.firstElementChild as HTMLElement
    this.#kind = kind
    this.#route = route
    this.#motion = motionOf(kind, route)
    // An item that arrives with a new page starts at 0 and springs in, while one on a resting page
    // is there at once.
    this.#presence = new AnimatedNumber(this.#motion.shown && !this.#motion.lifted ? 1 : 0)
    this.#swap = new GlyphSwap(this.#body)
    this.#presence.follow(() => this.#draw())
    this.#swap.follow(() => this.#draw())
    this.#unfollow = followRoutes(route, () => this.#handleMotion())
    BarItem.#live.add(this)
  }

  /** Called when the item may have changed its size or position. */
  remeasure(): void {
    if (!this.#isLifted) return
    this.#isStale = true
    BarItem.#arrangeSoon()
  }

  /**
   * Leaves the live set first, so that a pending arrangement cannot lift the body again. The swap
   * ends before the presence jumps to 1, because a running pulse would keep the inline scale.
   */
  dispose(): void {
    BarItem.#live.delete(this)
    this.#unfollow()
    this.#swap.end()
    this.#presence.jumpTo(1)
    this.#putBack()
    delete this.#body.dataset.shown
    delete this.#body.dataset.filled
  }

  #handleMotion(): void {
    this.#motion = motionOf(this.#kind, this.#route)
    const { lifted, shown, tracking } = this.#motion
    const target = shown ? 1 : 0
    this.#body.dataset.shown = `${shown}`
    this.#body.dataset.filled = `${!lifted || shown || tracking !== null}`
    // A tracked value is followed directly and wins over any spring. The spring starts only when
    // its end changes, since this runs repeatedly during a movement and would otherwise restart
    // it.
    if (tracking !== null) this.#presence.jumpTo(tracking)
    else if (this.#kind === 'held' && !shown) this.#presence.jumpTo(1 - coverOf(this.#route))
    else if (this.#kind === 'held' || prefersReducedMotion()) this.#presence.jumpTo(target)
    else if (this.#presence.end !== target) {
      this.#presence.springTo(target, this.#kind === 'item' ? presenceSpring : titleSpring)
      BarItem.#arrangeSoon()
    }
    if (this.#lifts !== this.#isLifted) BarItem.#arrangeSoon()
  }

  /**
   * An item that is fully faded out and not animating stays in its slot, as does every item under
   * reduced motion.
   */
  get #lifts(): boolean {
    const { value, run } = this.#presence
    const { lifted, moving } = this.#motion
    if (prefersReducedMotion() || (value <= 0 && !run)) return false
    return lifted || moving || run !== undefined || this.#swap.isPulsing
  }

  #draw(): void {
    const presence = this.#presence.value
    const [across, down] = this.#swap.pulse
    // A button shrinks into place: its size is 1.2 at presence 0, 1.1 at 0.5 and 1 at the end.
    const size = this.#kind === 'item' ? 1.2 - 0.2 * presence : 1
    // Compares with exactly 1, since a spring may pass beyond it. At rest the inline styles are
    // removed altogether.
    const isStill = presence === 1 && !this.#swap.isPulsing
    this.#body.style.setProperty('--fade', isStill ? null : `${clamp(presence)}`)
    this.#body.style.scale = isStill ? '' : `${size * across} ${size * down}`
    for (const glyph of this.#body.querySelectorAll<HTMLElement>('[data-blurs=true]')) {
      glyph.toggleAttribute('data-fading', presence !== 1)
      glyph.style.setProperty('--presence', `${presence}`)
    }
    if (this.#lifts !== this.#isLifted) BarItem.#arrangeSoon()
  }

  /** Arranges all items together, in a microtask before the next frame, since measuring them costs a new layout. */
  static #arrangeSoon(): void {
    if (BarItem.#isArranging) return
    BarItem.#isArranging = true
    queueMicrotask(() => {
      // Cleared before the work, so that changes made while arranging can ask for another round.
      BarItem.#isArranging = false
      const items = [...BarItem.#live]
      // Stale bodies go back first, and all slots are measured before any body is lifted, so reads
      // and style changes do not alternate.
      for (const item of items) if (item.#isStale || !item.#lifts) item.#putBack()
      const lifting = items.filter((item) => item.#lifts)
      if (lifting.length === 0) return
      const places = measureAtRest(
        () => new Map(lifting.map((item) => [item, item.#slot.getBoundingClientRect()])),
      )
      for (const [item, place] of places) item.#lift(place)
      for (const [item, place] of places) {
        const former = lifting.find(
          (other) => item.#follows(other) && isSame(place, places.get(other)!),
        )
        if (former) item.#takeOver(former)
      }
    })
  }

  #lift({ x, y, width, height }: DOMRect): void {
    // An empty rectangle belongs to a slot that is not laid out, and lifting from it would fix the
    // body at no size.
    if (this.#isLifted || width === 0 || height === 0) return
    this.#isLifted = true
    const size = { width: `${width}px`, height: `${height}px` }
    // The slot keeps the measured size, because its body leaves the flow and the neighbours would
    // otherwise close the gap.
    Object.assign(this.#slot.style, size)
    Object.assign(this.#body.style, size, { left: `${x}px`, top: `${y}px` })
    // The attribute must be set before showPopover, which throws without it. A manual popover is
    // not closed by Escape or a click elsewhere.
    this.#body.popover = 'manual'
    this.#body.showPopover()
  }

  #putBack(): void {
    this.#isStale = false
    if (!this.#isLifted) return
    this.#isLifted = false
    // Removing the attribute also hides the popover, which takes the body out of the top layer.
    this.#body.popover = null
    for (const { style } of [this.#slot, this.#body]) {
      Object.assign(style, { width: '', height: '', left: '', top: '' })
    }
  }

  /** Whether this item begins to appear while the other one, of another page, begins to disappear. */
  #follows(other: BarItem): boolean {
    const [own, its] = [this.#presence, other.#presence]
    // The limits accept only a pair that has just begun to change: 0.05 on its way to 1 matches
    // 0.95 on its way to 0, but not 0.8.
    return (
      [this, other].every((item) => item.#kind === 'item' && item.#swap.glyph) &&
      this.#route !== other.#route &&
      this.#route.navigator === other.#route.navigator &&
      own.end === 1 &&
      own.value <= 0.1 &&
      its.end === 0 &&
      its.value >= 0.9
    )
  }

  /**
   * Ends the cross-fade at once, with the former item gone and this one opaque, so that only the
   * glyph appears to change.
   */
  #takeOver(former: BarItem): void {
    this.#swap.takeOver(former.#swap)
    former.#presence.jumpTo(0)
    this.#presence.jumpTo(1)
  }
}

const titleSpring = springOf(330)

/**
 * Unless the route lifts its items, everything but a button counts as shown and still, and so just
 * slides with its page.
 */
function motionOf(kind: PresenceKind, route: Route): BarItems {
  const motion = barItems(route)
  if (kind === 'item' || motion.lifted) return motion
  return { lifted: false, moving: false, shown: true, tracking: null }
}

/**
 * Counts as fully covered when no route is above, so a held item that is not shown gets presence
 * 0. With the route above at 0.3, it gets 0.7.
 */
function coverOf({ above }: Route): number {
  return clamp(above?.presence.value ?? 1)
}

/**
 * Comparing two opposite corners covers size as well as position. A corner that is off by 0.3
 * pixels both ways is 0.42 away and passes; 0.4 both ways gives 0.57 and fails.
 */
function isSame(one: DOMRect, other: DOMRect): boolean {
  return (
    Math.hypot(one.left - other.left, one.top - other.top) < 0.5 &&
    Math.hypot(one.right - other.right, one.bottom - other.bottom) < 0.5
  )
}
