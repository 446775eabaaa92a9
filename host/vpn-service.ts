import type { ChannelEvent } from '../device/channels.ts'
import type { CoreAnswer, CoreCall, VpnOptionsState } from '../device/core-protocol.ts'
import { type CoreProcess, coreUnavailable, startCore } from './core/core-process.ts'

/**
 * Keeps the core and the connection running, with or without a page. On a desktop, a connection only means that the core's
 * port is open: programs use it as their proxy, by their own settings.
 */
export class VpnService {
  readonly #home: string
  readonly #tell: (event: ChannelEvent) => void
  #core: Promise<CoreProcess> | undefined
  /** On the clock of `performance.now()`, which nobody sets; 0 while the connection is stopped. */
  #startedAt = 0
  #generation = 0
  /** The calls to send to the core when the page is gone, each as JSON. */
  #callsForPage: readonly string[] = []
  #standingIn: Promise<void> | undefined

  constructor(home: string, tell: (event: ChannelEvent) => void) {
    this.#home = home
    this.#tell = tell
  }

  /** Starts the core unless it is running. Returns the error message; an empty text on success. */
  async init(): Promise<string> {
    // A new or reloaded page counts its generations from the start.
    this.#generation = 0
    this.#core ??= startCore(this.#home, this.#tell, (reason) => this.#crashed(reason))
    try {
      await this.#standingIn
      await this.#core
      return ''
    } catch (error) {
      this.#core = undefined
      return (error as Error).message
    }
  }

  #crashed(reason: string): void {
    this.#core = undefined
    this.#tell({ method: 'event', argument: { type: 'crash', data: reason } })
    if (this.#startedAt > 0) this.#tell({ method: 'stopped' })
    this.#startedAt = 0
  }

  async invoke(call: string): Promise<string> {
    const core = await this.#core?.catch(() => undefined)
    return core ? await core.invoke(call) : coreUnavailable(call)
  }

  /** Takes the app's shared state as JSON. On a desktop the core applies its VPN options, as there is no tunnel. */
  async syncState(state: string): Promise<void> {
    const { vpnOptions } = JSON.parse(state) as { vpnOptions?: VpnOptionsState | null }
    if (!vpnOptions) return
    const call: CoreCall = { id: 'vpn', method: 'vpn.prepare', arguments: vpnOptions }
    await this.invoke(JSON.stringify(call))
  }

  /** Stores the calls to send to the core when the page is gone. They come as a JSON list. */
  onPageGone(calls: string): void {
    const parsed = JSON.parse(calls) as Omit<CoreCall, 'id'>[]
    this.#callsForPage = parsed.map((call) => JSON.stringify({ id: 'page', ...call }))
  }

  /** Called when the page was closed or lost. The core then applies the person's last choices, or blocks all traffic. */
  pageIsGone(): void {
    this.#standingIn = this.#standIn()
  }

  async #standIn(): Promise<void> {
    // The page may have gone while it was opening or closing the connection.
    const calls = this.#startedAt > 0 ? this.#callsForPage : [stopListener]
    for (const call of calls) {
      const { error } = JSON.parse(await this.invoke(call)) as CoreAnswer
      if (!error) continue
      await this.invoke(closeConfiguration)
      return
    }
  }

  /** Returns whether the connection is started now. A running one keeps its start time. */
  start(generation: number): boolean {
    if (!this.#core || !this.#isNewest(generation)) return false
    this.#startedAt ||= performance.now()
    return true
  }

  /** Returns whether the connection is stopped now. */
  stop(generation: number): boolean {
    if (!this.#isNewest(generation)) return false
    this.#startedAt = 0
    return true
  }

  /** Returns false for a start or stop that arrives after a newer one, and so must be ignored. */
  #isNewest(generation: number): boolean {
    if (generation < this.#generation) return false
    this.#generation = generation
    return true
  }

  /** When the connection was started, in milliseconds since the epoch; 0 while it is stopped. */
  get startedAt(): number {
    if (this.#startedAt === 0) return 0
    return Math.round(new Date().getTime() - (performance.now() - this.#startedAt))
  }

  /** Stops the connection and the core. */
  async shutdown(): Promise<boolean> {
    this.#startedAt = 0
    const core = this.#core
    // Cleared first, so that a page that connects meanwhile starts a new core.
    this.#core = undefined
    await (await core?.catch(() => undefined))?.stop()
    return true
  }
}

const callOf = (method: CoreCall['method']) => JSON.stringify({ id: 'page', method })
const stopListener = callOf('listener.stop')
const closeConfiguration = callOf('config.close')
