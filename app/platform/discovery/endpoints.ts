import { day, isBeforeNow, isDue } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import { ResolveOnce } from '../../common/tasks/resolve-once.ts'
import { SharedTask } from '../../common/tasks/shared-task.ts'

/** Tells which origins have taken the place of the configured ones. */
export interface Discovery {
  loadCached(): Promise<DiscoveredOrigins | undefined>
  refresh(): Promise<DiscoveredOrigins | undefined>
}

export interface DiscoveredOrigins {
  /** At least one, the best first. */
  readonly origins: readonly string[]
  readonly expiresAt: Date
}

/** There is no origin that may be asked, or none that answers. */
export class PlatformEndpointsUnavailable extends Error {
  override readonly name = 'PlatformEndpointsUnavailable'
}

/** Whether an origin is well. Never fails. */
export type Probe = (origin: string) => Promise<boolean>

// In milliseconds.
const downTime = 60_000
const longestSelection = 12_000
const targetLifetime = 30_000
const firstPause = 15_000
const longestPause = 300_000

/** The origins at which a part of the service can be reached, and how they have answered lately. */
export class PlatformEndpoints {
  readonly #discovery
  #origins
  /** Of origins that were discovered. */
  #expiresAt: Date | undefined
  /** Whether the service has moved before, and it is not known where to. */
  #lost = false
  #closed = false
  /** The last that answered. */
  #preferred: string | undefined
  #target: { readonly origin: string; readonly answeredAt: number } | undefined
  readonly #downUntil = new Map<string, number>()
  readonly #initialized = new ResolveOnce(() => this.#initialize())
  readonly #refreshing = new SharedTask<boolean>()
  readonly #selecting = new SharedTask<string>()
  #refreshedAt: Date | null = null
  #failures = 0
  #retryAfter = 0

  /** At least one origin, the best first. */
  constructor(origins: readonly string[], discovery?: Discovery) {
    this.#origins = origins
    this.#discovery = discovery
  }

  /** The best guess for an address that is only shown or opened. */
  get current(): string {
    return this.#preferred ?? (this.#origins[0] as string)
  }

  get origins(): readonly string[] {
    return this.#origins
  }

  /** Has to be waited for before any origin is asked. */
  async prepare(): Promise<void> {
    await this.#initialized.value
    if (!this.#isValid) await this.refresh()
    if (!this.#isValid) throw new PlatformEndpointsUnavailable()
    if (isDue(this.#refreshedAt, day)) void this.refresh()
  }

  /** Those to try, the best first. When all are down, the one that was down first is worth another try. */
  candidates(excluding: ReadonlySet<string> = new Set()): readonly string[] {
    if (!this.#isValid) return []
    const origins = [...new Set([this.current, ...this.#origins])]
    const up = origins.filter(
      (one) => !excluding.has(one) && this.#endOfDownTime(one) <= Date.now(),
    )
    if (up.length > 0 || excluding.size > 0) return up
    return origins.sort((a, b) => this.#endOfDownTime(a) - this.#endOfDownTime(b)).slice(0, 1)
  }

  /** Gives the origin for a request that must not be sent twice: one that answered lately, or that does now. */
  select(probe: Probe): Promise<string> {
    return this.#selecting.run(() => this.#select(probe))
  }

  succeeded(origin: string): void {
    if (!this.#isValid || !this.#origins.includes(origin)) return
    this.#preferred = origin
    this.#target = { origin, answeredAt: Date.now() }
    this.#downUntil.delete(origin)
  }

  markFailed(origin: string): void {
    this.#downUntil.set(origin, Date.now() + downTime)
    if (this.#target?.origin === origin) this.#target = undefined
  }

  /** Looks for newer origins, though not again too soon after a failure. Gives whether there are origins to ask. */
  async refresh(): Promise<boolean> {
    const discovery = this.#discovery
    if (this.#closed || !discovery || Date.now() < this.#retryAfter) return false
    return await this.#refreshing.run(() => this.#refresh(discovery))
  }

  /** From here on there is no origin to ask. */
  close(): void {
    this.#closed = true
  }

  get #isValid(): boolean {
    const isCurrent = !this.#expiresAt || !isBeforeNow(this.#expiresAt)
    return isCurrent && !this.#lost && !this.#closed
  }

  #endOfDownTime(origin: string): number {
    return this.#downUntil.get(origin) ?? 0
  }

  async #initialize(): Promise<void> {
    try {
      const cached = await this.#discovery?.loadCached()
      if (cached) this.#accept(cached)
    } catch (error) {
      this.#lost = true
      logFailure(notFound, error)
    }
  }

  async #refresh(discovery: Discovery): Promise<boolean> {
    try {
      const discovered = await discovery.refresh()
      if (!discovered) throw new PlatformEndpointsUnavailable()
      this.#accept(discovered)
      this.#retryAfter = 0
      this.#failures = 0
      this.#refreshedAt = new Date()
      return this.#isValid
    } catch (error) {
      // The first of several says it all: without a network, or a source, this goes on for hours.
      logFailure(notFound, error, this.#failures === 0 ? 'warning' : 'debug')
      const pause = firstPause * 2 ** Math.min(this.#failures, 4) * (1 + Math.random())
      this.#retryAfter = Date.now() + Math.min(pause, longestPause)
      this.#failures += 1
      return false
    }
  }

  #accept({ origins, expiresAt }: DiscoveredOrigins): void {
    this.#origins = origins
    this.#expiresAt = expiresAt
    this.#lost = false
    const isGone = (origin: string) => !origins.includes(origin)
    if (this.#preferred && isGone(this.#preferred)) this.#preferred = undefined
    if (this.#target && isGone(this.#target.origin)) this.#target = undefined
    for (const origin of this.#downUntil.keys()) if (isGone(origin)) this.#downUntil.delete(origin)
  }

  async #select(probe: Probe): Promise<string> {
    await this.prepare()
    const known = this.#target
    if (known && Date.now() - known.answeredAt < targetLifetime) return known.origin
    if (this.#origins.length === 1 && !this.#discovery) return this.current
    const end = performance.now() + longestSelection
    let target = await this.#findHealthy(probe, end)
    if (!target && performance.now() < end && (await this.refresh())) {
      target = await this.#findHealthy(probe, end)
    }
    if (target) return target
    throw new PlatformEndpointsUnavailable()
  }

  /** Asks two at a time. Nobody waits for the second when the first is well. */
  async #findHealthy(probe: Probe, end: number): Promise<string | undefined> {
    const origins = this.candidates()
    for (let at = 0; at < origins.length; at += 2) {
      if (performance.now() >= end || !this.#isValid) break
      const pair = origins.slice(at, at + 2)
      const probes = pair.map(async (origin) => {
        const isWell = await probe(origin)
        if (!isWell) this.markFailed(origin)
        return isWell
      })
      for (const [index, origin] of pair.entries()) {
        if (!(await probes[index])) continue
        this.succeeded(origin)
        // Meanwhile the service may have moved.
        if (this.#target?.origin === origin) return origin
      }
    }
    return undefined
  }
}

const notFound = 'Finding the origins of the service failed'
