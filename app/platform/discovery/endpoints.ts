import { day, isDue } from '../../common/date-time.ts'
import { logFailure } from '../../common/log/log.ts'
import { ResolveOnce } from '../../common/tasks/resolve-once.ts'
import { SharedTask } from '../../common/tasks/shared-task.ts'
import { isOverByBothClocks } from '../service-clock.ts'

/** Finds the origins that replace the configured ones. */
export interface Discovery {
  loadCached(): Promise<DiscoveredOrigins | undefined>
  refresh(): Promise<DiscoveredOrigins | undefined>
}

export interface DiscoveredOrigins {
  /** At least one, in order of preference. */
  readonly origins: readonly string[]
  readonly expiresAt: Date
}

/** No origin is allowed, or none answers. */
export class PlatformEndpointsUnavailable extends Error {
  override readonly name = 'PlatformEndpointsUnavailable'
}

/** Checks the health of an origin. Never throws. */
export type Probe = (origin: string) => Promise<boolean>

const downTimeMs = 60_000
const selectionTimeoutMs = 12_000
const targetLifetimeMs = 30_000
const firstPauseMs = 15_000
const maxPauseMs = 300_000

/** The origins of one part of the service, with the health of each. */
export class PlatformEndpoints {
  readonly #discovery
  #origins
  /** When the discovered origins expire. */
  #expiresAt: Date | undefined
  /** Whether the service has moved and its new origins are unknown. */
  #lost = false
  #closed = false
  /** The origin that answered last. */
  #preferred: string | undefined
  #target: { readonly origin: string; readonly answeredAt: number } | undefined
  readonly #downUntil = new Map<string, number>()
  readonly #initialized = new ResolveOnce(() => this.#initialize())
  readonly #refreshing = new SharedTask<boolean>()
  readonly #selecting = new SharedTask<string>()
  #refreshedAt: Date | null = null
  #failures = 0
  #retryAfter = 0

  /** `origins` holds at least one, in order of preference. */
  constructor(origins: readonly string[], discovery?: Discovery) {
    this.#origins = origins
    this.#discovery = discovery
  }

  /** The preferred origin, for URLs that are only shown or opened. */
  get current(): string {
    return this.#preferred ?? (this.#origins[0] as string)
  }

  get origins(): readonly string[] {
    return this.#origins
  }

  /** Loads the stored discovery document. Await it before the first request. */
  async prepare(): Promise<void> {
    await this.#initialized.value
    if (!this.#isValid) await this.refresh()
    if (!this.#isValid) throw new PlatformEndpointsUnavailable()
    if (isDue(this.#refreshedAt, day)) void this.refresh()
  }

  /** The origins to try, in order. When all are down, the one that failed first is tried again. */
  candidates(excluding: ReadonlySet<string> = new Set()): readonly string[] {
    if (!this.#isValid) return []
    const origins = [...new Set([this.current, ...this.#origins])]
    const up = origins.filter(
      (one) => !excluding.has(one) && this.#endOfDownTime(one) <= performance.now(),
    )
    if (up.length > 0 || excluding.size > 0) return up
    return origins.sort((a, b) => this.#endOfDownTime(a) - this.#endOfDownTime(b)).slice(0, 1)
  }

  /** Returns a healthy origin, for requests that must not be sent twice. */
  select(probe: Probe): Promise<string> {
    return this.#selecting.run(() => this.#select(probe))
  }

  succeeded(origin: string): void {
    if (!this.#isValid || !this.#origins.includes(origin)) return
    this.#preferred = origin
    this.#target = { origin, answeredAt: performance.now() }
    this.#downUntil.delete(origin)
  }

  markFailed(origin: string): void {
    this.#downUntil.set(origin, performance.now() + downTimeMs)
    if (this.#target?.origin === origin) this.#target = undefined
  }

  /** Runs discovery, with a pause after failures. Returns whether there are origins to try. */
  async refresh(): Promise<boolean> {
    const discovery = this.#discovery
    if (this.#closed || !discovery || performance.now() < this.#retryAfter) return false
    return await this.#refreshing.run(() => this.#refresh(discovery))
  }

  /** Stops discovery. There are no origins to try any more. */
  close(): void {
    this.#closed = true
  }

  get #isValid(): boolean {
    const isCurrent = !this.#expiresAt || !isOverByBothClocks(this.#expiresAt)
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
      // Only the first failure in a row is a warning: without a network, they can go on for hours.
      logFailure(notFound, error, this.#failures === 0 ? 'warning' : 'debug')
      const pause = firstPauseMs * 2 ** Math.min(this.#failures, 4) * (1 + Math.random())
      this.#retryAfter = performance.now() + Math.min(pause, maxPauseMs)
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
    if (known && performance.now() - known.answeredAt < targetLifetimeMs) return known.origin
    if (this.#origins.length === 1 && !this.#discovery) return this.current
    const end = performance.now() + selectionTimeoutMs
    let target = await this.#findHealthy(probe, end)
    if (!target && performance.now() < end && (await this.refresh())) {
      target = await this.#findHealthy(probe, end)
    }
    if (target) return target
    throw new PlatformEndpointsUnavailable()
  }

  /** Probes two origins at a time, and returns the first healthy one. */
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
        // Discovery may have replaced the origins meanwhile.
        if (this.#target?.origin === origin) return origin
      }
    }
    return undefined
  }
}

const notFound = 'Finding the origins of the service failed'
