import type { ProxyDefinition } from './configuration/configuration.ts'

/** The delays of proxies, by test URL. They outlast a configuration, for proxies that the next one defines alike. */
export class Delays {
  /** Grows whenever a group may choose another proxy. */
  changes = 0
  /** Whether the latest tests have all failed. Then the network is at fault, and they are to be repeated soon. */
  isCutOff = false
  readonly #known = new Map<string, number>()
  readonly #definitions = new WeakMap<ProxyDefinition, string>()
  /** Delays of the running tests, held back until any proxy has answered. */
  readonly #results = new Map<string, number>()
  #running = 0
  #hasAnswer = false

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
    this.#running--
    this.isCutOff = this.#running === 0 && !this.#hasAnswer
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
