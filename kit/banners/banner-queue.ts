import { Followers } from '../common/followers.ts'

export type BannerLevel = 'info' | 'success' | 'warning' | 'error'

/** A short message that disappears by itself. */
export interface Banner {
  readonly id: number
  readonly text: string
  readonly level: BannerLevel
  readonly onTap: (() => void) | undefined
  /** Whether the banner is playing its exit animation. */
  readonly leaving: boolean
}

/**
 * The banners on the screen, the newest first: one on a phone, up to three in a wide window. The others wait, errors
 * first, and repeated messages are merged. `BannerHost` shows them.
 */
export class BannerQueue {
  #banners: readonly Banner[] = []
  #waiting: readonly Banner[] = []
  #maxShown = 1
  #nextId = 0
  #holds = 0
  readonly #timers = new Map<number, ReturnType<typeof setTimeout>[]>()
  /** The ids of banners that were shown long enough to be replaced by a waiting one. */
  readonly #seen = new Set<number>()
  readonly #followers = new Followers()
  /** Calls back after each change, until the function it returns is called. */
  readonly follow = this.#followers.add

  get banners(): readonly Banner[] {
    return this.#banners
  }

  showAtMost(count: number): void {
    this.#maxShown = count
    this.#letIn()
  }

  show(text: string, level: BannerLevel, onTap?: () => void): void {
    if (!text) return
    const banner = { id: this.#nextId++, text, level, onTap, leaving: false }
    const isSame = (other: Banner) => other.text === text && other.level === level
    const present = this.#present().find(isSame)
    if (present) return this.#renew({ ...banner, id: present.id })
    if (this.#waiting.some(isSame)) {
      this.#waiting = this.#waiting.map((other) => (isSame(other) ? banner : other))
      return
    }
    this.#waiting = [...this.#waiting, banner]
    if (this.#waiting.length > maxWaitingBanners)
      this.#takeWaiting(({ level }) => level !== 'error')
    this.#letIn()
  }

  /** Removes a banner before its time is over. */
  dismiss(id: number): void {
    const banner = this.#present().find((shown) => shown.id === id)
    if (!banner) return
    this.#stopTimers(id)
    this.#replace({ ...banner, leaving: true })
    this.#timers.set(id, [setTimeout(() => this.#remove(id), exitMs)])
    this.#letIn()
  }

  /** Lets no banner come or go until the function it returns is called. Then the timers of all banners start again. */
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
      if (oldest && present.length >= this.#maxShown) {
        if (oldest.onTap || !this.#seen.has(oldest.id)) return
        return this.dismiss(oldest.id)
      }
      if (this.#maxShown === 1 && this.#banners.length > 0) return
      const next = this.#takeWaiting(({ level }) => level === 'error')
      this.#publish([next, ...this.#banners])
      this.#startTimers(next)
    }
  }

  /** Removes and returns the first waiting banner that matches, or else the first one. */
  #takeWaiting(matches: (banner: Banner) => boolean): Banner {
    const taken = this.#waiting.find(matches) ?? this.#waiting[0]!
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
    const duration = Math.max(durationsMs[level], onTap ? durationsMs.error : 0)
    this.#timers.set(id, [
      setTimeout(makeRoom, minShownMs),
      setTimeout(() => this.dismiss(id), duration),
    ])
  }

  #stopTimers(id: number): void {
    for (const timer of this.#timers.get(id) ?? []) clearTimeout(timer)
    this.#timers.delete(id)
    this.#seen.delete(id)
  }
}

const maxWaitingBanners = 8

const durationsMs = { info: 3000, success: 3000, warning: 5000, error: 6000 }
const minShownMs = 3150
const exitMs = 170
