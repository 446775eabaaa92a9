import type { ProxyDefinition } from './configuration/configuration.ts'

/** The delays of proxies, by test URL. They outlast a configuration, for proxies that the next one defines alike. */
export class Delays {
  /** Grows whenever a group may choose another proxy. */
  changes = 0
  readonly #known = new Map<string, number>()
  readonly #definitions = new WeakMap<ProxyDefinition, string>()
  /** Delays of the running tests, held back until any proxy has answered. */
  readonly #results = new Map<string, number>()
  #running = 0
  #hasAnswer = false
  /** How many times in a row all tests have failed. */
  #failures = 0

  /**
   * How long to wait before tests that have all failed are repeated. The network may be back soon, but a test URL that
   * no proxy reaches must not cause traffic all the time.
   */
  get retryDelayMs(): number {
    if (this.#running > 0 || this.#failures === 0) return Infinity
    return firstRetryDelayMs * 2 ** (this.#failures - 1)
  }

  /** Milliseconds; below 0 after a failure, 0 without a result. */
  of(proxy: ProxyDefinition, url: string): number {
    return this.#known.get(this.#keyOf(proxy, url)) ?? 0
  }

  /** Runs a test, which returns the delay. While every proxy fails, the former delays are kept. */
  async measure(proxy: ProxyDefinition, url: string, test: () => Promise<number>): Promise<number> {
    if (this.#running++ === 0) {
      this.#hasAnswer = false
      this.#results.clear()
    }
    const delay = await test()
    this.#hasAnswer ||= delay > 0
    this.#results.set(this.#keyOf(proxy, url), delay)
    if (this.#hasAnswer) this.#takeResults()
    if (--this.#running === 0) this.#failures = this.#hasAnswer ? 0 : this.#failures + 1
    return delay
  }

  #takeResults(): void {
    for (const [key, delay] of this.#results) this.#known.set(key, delay)
    this.#results.clear()
    this.changes++
  }

  #keyOf(proxy: ProxyDefinition, url: string): string {
    let definition = this.#definitions.get(proxy)
    if (definition === undefined) {
      definition = JSON.stringify([proxy.name, proxy.type, proxy.options.values])
      this.#definitions.set(proxy, definition)
    }
    return `${definition}\n${url}`
  }
}

const firstRetryDelayMs = 5000
