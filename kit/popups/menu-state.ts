import { Followers } from '../common/followers.ts'
import { AnimatedNumber } from '../motion/animated-number.ts'
import { springOf } from '../motion/spring.ts'
import { hasSubmenu, type PopupMenuItem } from './popup-menu-item.ts'

/** A submenu that was opened: where its row lay in the menu, and how wide that row's card was. */
export interface MenuStep {
  readonly index: number
  readonly top: number
  readonly height: number
  readonly width: number
}

/** One card of a menu. */
export interface MenuLevel {
  /** The path of the row that the card unfolded from; a prefix of the paths of its own rows. */
  readonly path: string
  readonly items: readonly PopupMenuItem[]
  readonly owner?: { readonly item: PopupMenuItem; readonly step: MenuStep }
}

interface MenuView {
  readonly items: readonly PopupMenuItem[]
  readonly steps: readonly MenuStep[]
  /** Whether the top submenu is closing. */
  readonly isFolding: boolean
  /** The path of the row under the pressed pointer. */
  readonly held: string | undefined
  /** The states of the switches that were changed since the menu was opened, by path. */
  readonly thrown: Readonly<Record<string, boolean>>
}

/** What an open menu shows, and how its submenus come and go. */
export class MenuState {
  /** How far the top submenu is open: from 0, within its row, to 1. */
  readonly unfold = new AnimatedNumber(1)
  #view: MenuView
  readonly #followers = new Followers()
  /** Calls back after each change, until the function it returns is called. */
  readonly follow = this.#followers.add

  constructor(items: readonly PopupMenuItem[]) {
    this.#view = { items, steps: [], isFolding: false, held: undefined, thrown: {} }
    this.unfold.follow((value) => {
      // Only after all followers have drawn this frame.
      if (value === 0 && !this.unfold.run) queueMicrotask(() => this.#endFold())
    })
  }

  get view(): MenuView {
    return this.#view
  }

  setItems(items: readonly PopupMenuItem[]): void {
    const { steps } = this.#view
    const open = levelsOf(this.#view)[1]?.owner
    const place = items.findIndex(({ label }) => label === open?.item.label)
    // A switch in a submenu may add or remove a row above the submenu's own. The open menu then keeps its old rows.
    if (place >= 0 && place !== open?.step.index) return
    this.#change({ items, steps: steps.slice(0, levelsOf({ items, steps }).length - 1) })
  }

  hold(path: string | undefined): void {
    if (path !== this.#view.held) this.#change({ held: path })
  }

  throwSwitch(path: string, checked: boolean): void {
    this.#change({ thrown: { ...this.#view.thrown, [path]: checked } })
  }

  push(step: MenuStep): void {
    this.#change({ steps: [...this.#view.steps, step], isFolding: false })
    this.unfold.jumpTo(0)
    this.unfold.springTo(1, unfoldSpring)
  }

  /** Closes the top submenu. If one is still closing, it is removed at once and the next one closes. */
  pop(): void {
    this.#endFold()
    if (this.#view.steps.length === 0) return
    this.#change({ isFolding: true })
    this.unfold.springTo(0, foldSpring, { distance: 0.005, velocity: 0.1 })
  }

  toggleTop(): void {
    if (!this.#view.isFolding) return this.pop()
    this.#change({ isFolding: false })
    this.unfold.springTo(1, unfoldSpring)
  }

  #endFold(): void {
    if (!this.#view.isFolding) return
    this.#change({ steps: this.#view.steps.slice(0, -1), isFolding: false })
    this.unfold.jumpTo(1)
  }

  #change(change: Partial<MenuView>): void {
    this.#view = { ...this.#view, ...change }
    this.#followers.tell()
  }
}

const unfoldSpring = springOf(420, 0.15)
const foldSpring = springOf(340)

/** The open cards, from the first one up. */
export function levelsOf({ items, steps }: Pick<MenuView, 'items' | 'steps'>): MenuLevel[] {
  const levels: MenuLevel[] = [{ path: '', items }]
  for (const step of steps) {
    const below = levels.at(-1)!
    const item = below.items[step.index]
    if (!item || !hasSubmenu(item)) break
    levels.push({ path: pathOf(below, step.index), items: item.children!, owner: { item, step } })
  }
  return levels
}

export function pathOf(level: MenuLevel, index: number): string {
  return `${level.path}/${index}`
}
