import { type Channels, serviceChannel } from '../../../device/channels.ts'
import { type Json, type JsonObject, stringifyJson } from '../../common/records/json.ts'
import { integer, string } from '../../common/records/kind.ts'
import { SharedState } from './shared-state.ts'

/** The VPN service, which keeps the core and the connection running while the app may be closed. */
export class Service {
  readonly #channels: Channels
  #generation = 0

  constructor(channels: Channels) {
    this.#channels = channels
  }

  /** Starts the core unless it runs. Returns the error message; an empty text on success. */
  async init(): Promise<string> {
    return string.or('').fromJson(await this.#call('init'))
  }

  /** Returns whether the connection is started now. */
  async start(): Promise<boolean> {
    return (await this.#call('start', ++this.#generation)) === true
  }

  /** Returns whether the connection is stopped now. */
  async stop(): Promise<boolean> {
    return (await this.#call('stop', ++this.#generation)) === true
  }

  /** When the running connection was started, on the clock of `performance.now()`; null without one. */
  async getRunTime(): Promise<number | null> {
    const startedAt = integer.or(0).fromJson(await this.#call('getRunTime'))
    if (startedAt <= 0) return null
    return performance.now() - Math.max(0, new Date().getTime() - startedAt)
  }

  /** Sends the VPN options and the texts of the system's notification. The configuration goes to the core instead. */
  async syncState(state: SharedState): Promise<void> {
    const text = stringifyJson(SharedState.toJson({ ...state, setupParams: null }))
    await this.#call('syncState', text)
  }

  /** Stores the core calls that the host makes once this page is gone. They replace earlier ones. */
  async onPageGone(calls: readonly JsonObject[]): Promise<void> {
    await this.#call('onPageGone', stringifyJson(calls))
  }

  /** Stops the connection and the core. Returns whether it succeeded. */
  async shutdown(): Promise<boolean> {
    return (await this.#call('shutdown')) === true
  }

  async #call(method: string, argument?: string | number): Promise<Json> {
    return ((await this.#channels.call(serviceChannel, method, argument)) ?? null) as Json
  }
}
