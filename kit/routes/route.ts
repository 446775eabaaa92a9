import type { ReactNode } from 'react'
import { AnimatedNumber } from '../motion/animated-number.ts'
import type { BaseNavigator } from './base-navigator.tsx'

/** A page fills the navigator; the others leave the page below visible. */
export type RouteKind = 'page' | 'sheet' | 'dialog' | 'popup'

/** Returns whether the route may be closed. */
export type Guard = () => boolean | Promise<boolean>

let made = 0

/** A page, sheet, dialog or popup in a navigator. */
export class Route {
  readonly id = made++
  readonly kind: RouteKind
  readonly navigator: BaseNavigator
  /** The view with its frame. */
  content: ReactNode = null
  /** How far the route is open, from 0 to 1. The frame of the view animates it. */
  readonly presence: AnimatedNumber
  /** How far the sheet or dialog right over this route is open, from 0 to 1. */
  readonly cover = new AnimatedNumber()
  isLeaving = false
  /** Whether the page below shrinks while this one opens, instead of moving aside. */
  recedesBelow = false
  /** Whether the routes below can't be used meanwhile. */
  isModal = true
  /** How far a person has dragged a page with `recedesBelow`; 1 is as far as it follows freely. Null without a drag. */
  dragProgress: number | null = null
  /** What steps back close before the route, such as a search, the latest last. */
  #layers: readonly (() => void)[] = []
  #guards: readonly Guard[] = []
  #isAsking = false
  /** The active navigator inside this route. */
  #nested: BaseNavigator | undefined
  readonly #holds: Promise<void>[] = []
  readonly #answer: (result: unknown) => void

  constructor(
    kind: RouteKind,
    navigator: BaseNavigator,
    presence: number,
    answer: (result: unknown) => void,
  ) {
    this.kind = kind
    this.navigator = navigator
    this.presence = new AnimatedNumber(presence)
    this.#answer = answer
  }

  // The ids for `aria-labelledby` and `aria-describedby`, which the view gives to its elements.

  get titleId(): string {
    return `route-${this.id}-title`
  }

  get textId(): string {
    return `route-${this.id}-text`
  }

  /** Whether the route is fully open and not moving. */
  get isSettled(): boolean {
    return this.presence.value === 1 && !this.presence.run
  }

  /** The route right over this one, even if it is closing. */
  get above(): Route | undefined {
    const { routes } = this.navigator
    return routes.find((_, index) => routes[index - 1] === this)
  }

  get below(): Route | undefined {
    const { routes } = this.navigator
    return routes[routes.indexOf(this) - 1]
  }

  /** The top route of the innermost active navigator inside, or this route. */
  get innermost(): Route {
    return this.#nested?.top.innermost ?? this
  }

  /** How many steps back there are before the route closes. */
  get depth(): number {
    return this.#layers.length + (this.#nested?.depth ?? 0)
  }

  /** The guards to ask before a step back closes the route, with those of the first page inside. The latest first. */
  get guards(): readonly Guard[] {
    return [...(this.#nested?.first.guards ?? []), ...this.#guards]
  }

  /** Whether the next step back closes the route without asking a guard. */
  get isFree(): boolean {
    return this.depth === 0 && this.guards.length === 0
  }

  async goBack(): Promise<void> {
    if (this.#nested?.depth) return await this.#nested.goBack()
    const endLayer = this.#layers.at(-1)
    if (endLayer) {
      this.#removeLayer(endLayer)
      return endLayer()
    }
    let stays = false
    try {
      stays = !this.isFree && !(await this.#askGuards())
    } finally {
      // Closes even if a guard throws, or the person would be stuck here.
      if (!stays) this.close(null)
    }
  }

  /** Asks the guards one by one. Returns false at once while an earlier call still asks them. */
  async #askGuards(): Promise<boolean> {
    if (this.#isAsking || this.isLeaving) return false
    this.#isAsking = true
    try {
      for (const guard of this.guards) if (!(await guard())) return false
      return true
    } finally {
      this.#isAsking = false
    }
  }

  /** Closes the route with a result. Does nothing for a first page, or after the first call. */
  close(result: unknown): void {
    if (this.isLeaving || this === this.navigator.first) return
    this.isLeaving = true
    this.navigator.tellChange()
    this.#answer(result)
  }

  /** Resolves once all holds are released, after 200 milliseconds at the latest. */
  async whenReady(): Promise<void> {
    if (this.#holds.length === 0) return
    const timeout = new Promise((resolve) => setTimeout(resolve, 200))
    await Promise.race([Promise.all(this.#holds), timeout])
  }

  // The effect of each of these methods ends when the function it returns is called.

  /** Delays the opening animation. */
  hold(): () => void {
    const { promise, resolve } = Promise.withResolvers<void>()
    this.#holds.push(promise)
    return resolve
  }

  /** Adds a step back, which calls `end`. */
  addLayer(end: () => void): () => void {
    this.#layers = [...this.#layers, end]
    this.navigator.tellChange()
    return () => this.#removeLayer(end)
  }

  #removeLayer(end: () => void): void {
    this.#layers = this.#layers.filter((layer) => layer !== end)
    this.navigator.tellChange()
  }

  addGuard(guard: Guard): () => void {
    this.#guards = [guard, ...this.#guards]
    this.navigator.tellChange()
    return () => {
      this.#guards = this.#guards.filter((other) => other !== guard)
      this.navigator.tellChange()
    }
  }

  /** Adds the steps back of a nested navigator to those of this route. */
  nest(navigator: BaseNavigator): () => void {
    const tellChange = () => this.navigator.tellChange()
    const unfollow = navigator.follow(tellChange)
    this.#nested = navigator
    tellChange()
    return () => {
      unfollow()
      if (this.#nested === navigator) this.#nested = undefined
      tellChange()
    }
  }
}
