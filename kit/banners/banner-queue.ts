import { Followers } from '../common/followers.ts'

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
 * before all else, and what is said again is said once. `BannerHost` shows them.
 */
export class BannerQueue {
  #banners: readonly Banner[] = []
  #waiting: readonly Banner[] = []
  #mostAtOnce = 1
  #told = 0
  #holds = 0
  readonly #timers = new Map<number, ReturnType<typeof setTimeout>[]>()
  /** Those that were there long enough to make room. */
  readonly #seen = new Set<number>()
  readonly #followers = new Followers()
  /** Calls back after each change, until the function it returns is called. */
  readonly follow = this.#followers.add

  get banners(): readonly Banner[] {
    return this.#banners
  }

  showAtMost(count: number): void {
    this.#mostAtOnce = count
    this.#letIn()
  }

  show(text: string, level: BannerLevel, onTap?: () => void): void {
    if (!text) return
    const banner = { id: this.#told++, text, level, onTap, leaving: false }
    const isSame = (other: Banner) => other.text === text && other.level === level
    const present = this.#present().find(isSame)
    if (present) return this.#renew({ ...banner, id: present.id })
    if (this.#waiting.some(isSame)) {
      this.#waiting = this.#waiting.map((other) => (isSame(other) ? banner : other))
      return
    }
    this.#waiting = [...this.#waiting, banner]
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

  /** Lets no banner come or go until the function it returns is called. Then each has all of its time again. */
  hold(): () => void {
    this.#holds++
    for (const { id } of this.#present()) this.#stopTimers(id)
    return () => {
      if (--this.#holds > 0) return
      for (const banner of this.#present()) this.#startTimers(banner)
      this.#letIn()
    }
  }

  dispose(): void {
    this.#waiting = []
    for (const id of this.#timers.keys()) this.#stopTimers(id)
  }

  #present(): Banner[] {
    return this.#banners.filter(({ leaving }) => !leaving)
  }

  #letIn(): void {
    while (this.#waiting.length > 0 && this.#holds === 0) {
      const present = this.#present()
      const oldest = present.at(-1)
      if (oldest && present.length >= this.#mostAtOnce) {
        if (oldest.onTap || !this.#seen.has(oldest.id)) return
        return this.dismiss(oldest.id)
      }
      if (this.#mostAtOnce === 1 && this.#banners.length > 0) return
      const next = this.#takeWaiting(({ level }) => level === 'error')
      this.#publish([next, ...this.#banners])
      this.#startTimers(next)
    }
  }

  /** The first that is wanted, or else the first. */
  #takeWaiting(isWanted: (banner: Banner) => boolean): Banner {
    const taken = this.#waiting.find(isWanted) ?? this.#waiting[0]!
    this.#waiting = this.#waiting.filter((banner) => banner !== taken)
    return taken
  }

  #renew(banner: Banner): void {
    this.#replace(banner)
    this.#stopTimers(banner.id)
    this.#startTimers(banner)
  }

  #replace(banner: Banner): void {
    this.#publish(this.#banners.map((shown) => (shown.id === banner.id ? banner : shown)))
  }

  #remove(id: number): void {
    this.#timers.delete(id)
    this.#publish(this.#banners.filter((banner) => banner.id !== id))
    this.#letIn()
  }

  #publish(banners: readonly Banner[]): void {
    this.#banners = banners
    this.#followers.tell()
  }

  #startTimers({ id, level, onTap }: Banner): void {
    if (this.#holds > 0) return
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

const mostWaiting = 8

// All in milliseconds.
const durations = { info: 3000, success: 3000, warning: 5000, error: 6000 }
const shortestTime = 3150
const bannerExit = 170
