import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'
import { isMobileViewProvider } from '../state/view.ts'

export type BannerLevel = 'info' | 'success' | 'warning' | 'error'

/** Something told for a moment. */
export interface Banner {
  readonly id: number
  readonly text: string
  readonly level: BannerLevel
  readonly onTap: (() => void) | undefined
  /** Whether its time is over and it is on its way out. */
  readonly leaving: boolean
}

/**
 * The banners on the screen, the newest first: one on a phone, up to three where there is room. The others wait, errors
 * before all else, and what is said again is said once.
 */
export class Banners extends Notifier<readonly Banner[]> {
  readonly #waiting: Banner[] = []
  readonly #timers = new Map<number, ReturnType<typeof setTimeout>[]>()
  /** Those that were there long enough to make room. */
  readonly #seen = new Set<number>()
  #shown = 0

  protected override build(): readonly Banner[] {
    this.onDispose(() => {
      for (const id of this.#timers.keys()) this.#stopTimers(id)
    })
    return []
  }

  show(text: string, level: BannerLevel, onTap?: () => void): void {
    const banner = { id: this.#shown++, text, level, onTap, leaving: false }
    const isSame = (other: Banner) => other.text === text && other.level === level
    const present = this.#present().find(isSame)
    if (present) return this.#renew({ ...banner, id: present.id })
    if (this.#waiting.some(isSame)) return
    this.#waiting.push(banner)
    if (this.#waiting.length > mostWaiting) this.#takeWaiting(({ level }) => level !== 'error')
    this.#letIn()
  }

  /** Takes it away before its time is over. */
  dismiss(id: number): void {
    const banner = this.#present().find((shown) => shown.id === id)
    if (!banner) return
    this.#stopTimers(id)
    this.#replace({ ...banner, leaving: true })
    this.#timers.set(id, [setTimeout(() => this.#remove(id), bannerExit)])
    this.#letIn()
  }

  #present(): Banner[] {
    return this.state.filter(({ leaving }) => !leaving)
  }

  #letIn(): void {
    const isAlone = this.read(isMobileViewProvider)
    while (this.#waiting.length > 0) {
      const present = this.#present()
      const oldest = present.at(-1)
      if (oldest && present.length >= (isAlone ? 1 : mostAtOnce)) {
        if (oldest.onTap || !this.#seen.has(oldest.id)) return
        return this.dismiss(oldest.id)
      }
      if (isAlone && this.state.length > 0) return
      const next = this.#takeWaiting(({ level }) => level === 'error')
      this.state = [next, ...this.state]
      this.#startTimers(next)
    }
  }

  /** The first that is wanted, or else the first. */
  #takeWaiting(isWanted: (banner: Banner) => boolean): Banner {
    const index = Math.max(this.#waiting.findIndex(isWanted), 0)
    return this.#waiting.splice(index, 1)[0] as Banner
  }

  #renew(banner: Banner): void {
    this.#replace(banner)
    this.#stopTimers(banner.id)
    this.#startTimers(banner)
  }

  #replace(banner: Banner): void {
    this.state = this.state.map((shown) => (shown.id === banner.id ? banner : shown))
  }

  #remove(id: number): void {
    this.#timers.delete(id)
    this.state = this.state.filter((banner) => banner.id !== id)
    this.#letIn()
  }

  #startTimers({ id, level, onTap }: Banner): void {
    const makeRoom = () => {
      this.#seen.add(id)
      this.#letIn()
    }
    const duration = Math.max(durations[level], onTap ? durations.error : 0)
    this.#timers.set(id, [
      setTimeout(makeRoom, shortestTime),
      setTimeout(() => this.dismiss(id), duration),
    ])
  }

  #stopTimers(id: number): void {
    for (const timer of this.#timers.get(id) ?? []) clearTimeout(timer)
    this.#timers.delete(id)
    this.#seen.delete(id)
  }
}

const mostAtOnce = 3
const mostWaiting = 8

// All in milliseconds.
const durations = { info: 3000, success: 3000, warning: 5000, error: 6000 }
const shortestTime = 3150
const bannerExit = 170

export const bannersProvider = provide(Banners)
