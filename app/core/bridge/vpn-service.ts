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

  /** Starts the core unless it runs. Gives what went wrong, or an empty text. */
  async init(): Promise<string> {
    return string.or('').fromJson(await this.#call('init'))
  }

  /** Whether the connection is on now. */
  async start(): Promise<boolean> {
    return (await this.#call('start', ++this.#generation)) === true
  }

  /** Whether the connection is off now. */
  async stop(): Promise<boolean> {
    return (await this.#call('stop', ++this.#generation)) === true
  }

  /** When the running connection was started; null without one. */
  async getRunTime(): Promise<Date | null> {
    const milliseconds = integer.or(0).fromJson(await this.#call('getRunTime'))
    return milliseconds > 0 ? new Date(milliseconds) : null
  }

  /** Tells it what it shows and works with. What belongs to a configuration goes to the core. */
  async syncState(state: SharedState): Promise<void> {
    const text = stringifyJson(SharedState.toJson({ ...state, setupParams: null }))
    await this.#call('syncState', text)
  }

  /** Leaves calls of the core for the moment when this page is gone, in place of those that were left before. */
  async onPageGone(calls: readonly JsonObject[]): Promise<void> {
    await this.#call('onPageGone', stringifyJson(calls))
  }

  /** Ends the connection and the core. Whether that was done. */
  async shutdown(): Promise<boolean> {
    return (await this.#call('shutdown')) === true
  }

  async #call(method: string, argument?: string | number): Promise<Json> {
    return ((await this.#channels.call(serviceChannel, method, argument)) ?? null) as Json
  }
}
