import type { ReactNode } from 'react'
import { AnimatedNumber } from '../motion/animated-number.ts'
import type { BaseNavigator } from './base-navigator.tsx'

/** A page takes all the room, the others leave the page below in sight. */
export type RouteKind = 'page' | 'sheet' | 'dialog' | 'popup'

/** Answers whether something may be left. */
export type Guard = () => boolean | Promise<boolean>

let made = 0

/** Something that a navigator shows. */
export class Route {
  readonly id = made++
  readonly kind: RouteKind
  readonly navigator: BaseNavigator
  /** The view, and what is drawn around it. */
  content: ReactNode = null
  /** 0 outside and 1 in place. What is drawn around the view moves it. */
  readonly presence: AnimatedNumber
  /** How far the sheet or dialog right above it has come, from 0 to 1. */
  readonly cover = new AnimatedNumber()
  isLeaving = false
  /** Whether the page below steps back for it, where it would move aside for others. */
  recedesBelow = false
  /** Whether it keeps what lies below from being used. */
  isModal = true
  /** While a person holds such a page: how far they have drawn it, where 1 is as far as it follows freely. */
  dragProgress: number | null = null
  /** What the way back ends before it leads out of the route, the latest last. */
  #layers: readonly (() => void)[] = []
  #guards: readonly Guard[] = []
  #isAsking = false
  /** The navigator in use within it. */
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

  // Of the elements that name and describe it, where its view has them.

  get titleId(): string {
    return `route-${this.id}-title`
  }

  get textId(): string {
    return `route-${this.id}-text`
  }

  /** Whether it has come in and stands still. */
  get isSettled(): boolean {
    return this.presence.value === 1 && !this.presence.run
  }

  /** What lies right over it in its navigator, also on its way out. */
  get above(): Route | undefined {
    const { routes } = this.navigator
    return routes.find((_, index) => routes[index - 1] === this)
  }

  get below(): Route | undefined {
    const { routes } = this.navigator
    return routes[routes.indexOf(this) - 1]
  }

  /** What is on top within it, or itself. */
  get innermost(): Route {
    return this.#nested?.top.innermost ?? this
  }

  /** How many steps back there are within it. */
  get depth(): number {
    return this.#layers.length + (this.#nested?.depth ?? 0)
  }

  /** Who is asked before the way back leads out of it, and so out of the first page within it. The latest first. */
  get guards(): readonly Guard[] {
    return [...(this.#nested?.first.guards ?? []), ...this.#guards]
  }

  /** Whether the way back leads out of it without a question. */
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
      // Also when a guard fails, or nobody could ever leave.
      if (!stays) this.close(null)
    }
  }

  /** One question at a time: whoever goes back once more meanwhile gets a no. */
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

  /** Only the first call counts, and a first page stays. */
  close(result: unknown): void {
    if (this.isLeaving || this === this.navigator.first) return
    this.isLeaving = true
    this.navigator.tellChange()
    this.#answer(result)
  }

  /** Settles once nothing holds it back any more, and after 200 milliseconds at the latest. */
  async whenReady(): Promise<void> {
    if (this.#holds.length === 0) return
    const patience = new Promise((resolve) => setTimeout(resolve, 200))
    await Promise.race([Promise.all(this.#holds), patience])
  }

  // Each of these is in force until the function it returns is called.

  /** Keeps it from coming in. */
  hold(): () => void {
    const { promise, resolve } = Promise.withResolvers<void>()
    this.#holds.push(promise)
    return resolve
  }

  /** Adds a step back, which ends something. */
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

  /** Takes the steps back within another navigator as its own. */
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
