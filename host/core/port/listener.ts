import type { Settings } from '../configuration/configuration.ts'
import { type MixedPortOptions, openMixedPort } from './mixed-port.ts'

type Place = Pick<MixedPortOptions, 'port' | 'allowLan'>

/** The core's local port. It is open from `start` to `stop`, and follows the settings. Call one method at a time. */
export class Listener {
  readonly #options: Omit<MixedPortOptions, keyof Place>
  readonly #onSecond: () => void
  #place: Place
  #open: { port: AsyncDisposable; beat: NodeJS.Timeout } | undefined

  /** While the port is open, `onSecond` is called at once and then every second. */
  constructor(
    settings: Settings,
    options: Omit<MixedPortOptions, keyof Place>,
    onSecond: () => void,
  ) {
    this.#place = placeOf(settings)
    this.#options = options
    this.#onSecond = onSecond
  }

  get isOpen(): boolean {
    return this.#open !== undefined
  }

  /** Moves the port to where the settings want it. When that fails, it is opened again where it was. */
  async adapt(settings: Settings): Promise<void> {
    const previous = this.#place
    const next = placeOf(settings)
    if (next.port === previous.port && next.allowLan === previous.allowLan) return
    this.#place = next
    if (!this.#open) return
    await this.stop()
    try {
      await this.start()
    } catch (error) {
      this.#place = previous
      await this.start()
      throw error
    }
  }

  async start(): Promise<void> {
    if (this.#open) return
    const port = await openMixedPort({ ...this.#place, ...this.#options })
    this.#open = { port, beat: setInterval(this.#onSecond, 1000) }
    this.#onSecond()
  }

  async stop(): Promise<void> {
    const open = this.#open
    if (!open) return
    this.#open = undefined
    clearInterval(open.beat)
    await open.port[Symbol.asyncDispose]()
  }
}

const placeOf = (settings: Settings): Place => ({
  port: settings['mixed-port'],
  allowLan: settings['allow-lan'],
})
