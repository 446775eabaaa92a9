import type { ChannelEvent } from '../device/channels.ts'
import type { CoreAnswer, CoreCall, VpnOptionsState } from '../device/core-protocol.ts'
import { type CoreProcess, coreUnavailable, startCore } from './core/core-process.ts'

/**
 * Keeps the core and the connection going, whether a page is there or not. On a desktop machine the connection is the
 * core's open port, which programs use by their own settings.
 */
export class VpnService {
  readonly #home: string
  readonly #tell: (event: ChannelEvent) => void
  #core: Promise<CoreProcess> | undefined
  #startedAt = 0
  #generation = 0
  /** What the core is called when the page is gone, as JSON text each. */
  #callsForPage: readonly string[] = []
  #standingIn: Promise<void> | undefined

  constructor(home: string, tell: (event: ChannelEvent) => void) {
    this.#home = home
    this.#tell = tell
  }

  /** Starts the core unless it is running. Gives what went wrong, or an empty text. */
  async init(): Promise<string> {
    // A page that comes back counts its generations from the start.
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

  /** Takes the app's shared state as JSON text. The core does here what a tunnel does with the options in it. */
  async syncState(state: string): Promise<void> {
    const { vpnOptions } = JSON.parse(state) as { vpnOptions?: VpnOptionsState | null }
    if (!vpnOptions) return
    const call: CoreCall = { id: 'vpn', method: 'vpn.prepare', arguments: vpnOptions }
    await this.invoke(JSON.stringify(call))
  }

  /** Takes the calls of the core by which the host stands in for a page that is gone, as a list in JSON text. */
  onPageGone(calls: string): void {
    const parsed = JSON.parse(calls) as Omit<CoreCall, 'id'>[]
    this.#callsForPage = parsed.map((call) => JSON.stringify({ id: 'page', ...call }))
  }

  /** However the page went: from now on the core does what the person chose last, or lets nothing through. */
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

  /** Whether the connection is now started. A running one keeps its start time. */
  start(generation: number): boolean {
    if (!this.#core || !this.#isNewest(generation)) return false
    this.#startedAt ||= Date.now()
    return true
  }

  /** Whether the connection is now stopped. */
  stop(generation: number): boolean {
    if (!this.#isNewest(generation)) return false
    this.#startedAt = 0
    return true
  }

  /** A request that was overtaken by a newer one changes nothing. */
  #isNewest(generation: number): boolean {
    if (generation < this.#generation) return false
    this.#generation = generation
    return true
  }

  /** When the connection was started, in milliseconds since the epoch; 0 while it is stopped. */
  get startedAt(): number {
    return this.#startedAt
  }

  /** Ends the connection and the core. */
  async shutdown(): Promise<boolean> {
    this.#startedAt = 0
    const core = this.#core
    // A page that comes meanwhile starts another one.
    this.#core = undefined
    await (await core?.catch(() => undefined))?.stop()
    return true
  }
}

const callOf = (method: CoreCall['method']) => JSON.stringify({ id: 'page', method })
const stopListener = callOf('listener.stop')
const closeConfiguration = callOf('config.close')
