import type { ChannelEvent } from '../device/channels.ts'
import type { CoreAnswer, CoreCall, VpnOptionsState } from '../device/core-protocol.ts'
import { type CoreProcess, coreUnavailable, startCore } from './core/core-process.ts'
import { TaskQueue } from './storage/task-queue.ts'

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
  /** The latest call of each method in `lastingMethods`, in the order in which they came. */
  readonly #lastingCalls = new Map<string, string>()
  /** The core that has got the latest configuration; a later one may still have none. */
  #configuredCore: Promise<CoreProcess> | undefined
  #hasPage = false
  /** The calls to send to the core when the page is gone, each as JSON. */
  #callsForPage: readonly string[] = []
  readonly #standingIn = new TaskQueue()
  #nextStandIn: NodeJS.Timeout | undefined
  /** When the core was last brought back, on the clock of `performance.now()`. */
  #broughtBackAt = -Infinity

  constructor(home: string, tell: (event: ChannelEvent) => void) {
    this.#home = home
    this.#tell = tell
  }

  /** Starts the core unless it is running. Returns the error message; an empty text on success. */
  async init(): Promise<string> {
    // Each page counts its starts and stops anew.
    this.#generation = 0
    try {
      await this.#standingIn.run(async () => {
        await this.#startCore()
        // Until the service answers, the page can't build a configuration.
        const isNew = this.#core !== this.#configuredCore
        if (this.#startedAt !== 0 && isNew) await this.#instruct(this.#callsForPage)
      })
      return ''
    } catch (error) {
      return (error as Error).message
    }
  }

  async #startCore(): Promise<void> {
    this.#core ??= startCore(this.#home, this.#tell, (reason) => this.#crashed(reason))
    try {
      await this.#core
    } catch (error) {
      this.#core = undefined
      throw error
    }
  }

  #crashed(reason: string): void {
    this.#core = undefined
    // Also with a page, which may be frozen, or unable to make a configuration.
    if (this.#startedAt !== 0) void this.#standingIn.run(() => this.#standIn(this.#callsForPage))
    this.#tell({ method: 'event', argument: { type: 'crash', data: reason } })
  }

  async invoke(call: string): Promise<string> {
    const method = methodOf(call)
    if (method && lastingMethods.has(method)) {
      this.#lastingCalls.delete(method)
      this.#lastingCalls.set(method, call)
    }
    if (method === 'config.setup') this.#configuredCore = this.#core
    return await this.#send(call)
  }

  async #send(call: string): Promise<string> {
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

  /** Called when a page has opened. From now on it configures the running core. */
  pageIsThere(): void {
    this.#hasPage = true
  }

  /** Called when the page was closed or lost. The core then applies the person's last choices, or blocks all traffic. */
  pageIsGone(): void {
    this.#hasPage = false
    const calls = this.#callsForPage
    void this.#standingIn.run(() => this.#standIn(calls))
  }

  #standInAfter(milliseconds: number): void {
    clearTimeout(this.#nextStandIn)
    const standIn = async () => {
      if (!this.#core || !this.#hasPage) await this.#standIn(this.#callsForPage)
    }
    this.#nextStandIn = setTimeout(() => void this.#standingIn.run(standIn), milliseconds)
  }

  /** Keeps the connection up as the page has left it. What fails is tried again later: nobody else would. */
  async #standIn(calls: readonly string[]): Promise<void> {
    // The page may have gone while it was opening or closing the connection.
    if (this.#startedAt === 0) {
      await this.invoke(stopListener)
      return
    }
    if (!this.#core) {
      // What has ended the core may end the next one too.
      const wait = this.#broughtBackAt + retryDelayMs - performance.now()
      if (wait > 0) return this.#standInAfter(wait)
      this.#broughtBackAt = performance.now()
      await this.#startCore().catch(() => {})
    }
    await this.#instruct(calls)
    const isClosed = await this.#fails(startListener)
    // A page, or the end of the host, may have ended the connection meanwhile.
    if (this.#startedAt === 0) await this.invoke(stopListener)
    else if (isClosed) this.#standInAfter(retryDelayMs)
  }

  /** Has the core do what the former one did, and then the calls. It lets nothing through if it can't. */
  async #instruct(calls: readonly string[]): Promise<void> {
    if (this.#core !== this.#configuredCore) {
      this.#configuredCore = this.#core
      for (const call of this.#lastingCalls.values()) await this.#send(call)
    }
    for (const call of calls) {
      if (!(await this.#fails(call))) continue
      // Only for this core: the next one gets the calls again.
      await this.#send(closeConfiguration)
      break
    }
  }

  async #fails(call: string): Promise<boolean> {
    const { error } = JSON.parse(await this.invoke(call)) as CoreAnswer
    return error !== undefined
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
    clearTimeout(this.#nextStandIn)
    const core = this.#core
    // Cleared first, so that a page that connects meanwhile starts a new core.
    this.#core = undefined
    await (await core?.catch(() => undefined))?.stop()
    return true
  }
}

const callOf = (method: CoreCall['method']) => JSON.stringify({ id: 'page', method })
const startListener = callOf('listener.start')
const stopListener = callOf('listener.stop')
const closeConfiguration = callOf('config.close')

/** The calls to repeat to a new core, so that it does what the former one did. */
const lastingMethods: ReadonlySet<string> = new Set<CoreCall['method']>([
  'core.init',
  'vpn.prepare',
  'config.setup',
  'config.close',
])

function methodOf(call: string): string | undefined {
  try {
    return (JSON.parse(call) as CoreCall).method
  } catch {
    return undefined
  }
}

const retryDelayMs = 60_000
