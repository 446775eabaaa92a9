import { lookup } from 'node:dns/promises'
import type { DnsState } from '../../../device/core-protocol.ts'

/** Resolves names through the system, and caches the answers for a moment. */
export class Resolver {
  /** Whether names may lead to IPv6 addresses. */
  ipv6 = true
  readonly #tell: (look: DnsState) => void
  readonly #known = new Map<string, { addresses: Promise<string[]>; until: number }>()

  constructor(tell: (look: DnsState) => void) {
    this.#tell = tell
  }

  /** Throws when the name has no address. */
  lookUp(name: string, initiator: DnsState['initiator']): Promise<string[]> {
    const known = this.#known.get(name)
    if (known && known.until > performance.now()) return known.addresses
    const addresses = this.#ask(name, initiator)
    this.#known.delete(name)
    this.#known.set(name, { addresses, until: performance.now() + cacheTtlMs })
    addresses.catch(() => this.#known.delete(name))
    const oldest = this.#known.keys().next().value
    if (this.#known.size > maxCachedNames && oldest !== undefined) this.#known.delete(oldest)
    return addresses
  }

  forget(): void {
    this.#known.clear()
  }

  async #ask(domain: string, initiator: DnsState['initiator']): Promise<string[]> {
    const started = performance.now()
    let answers: string[] = []
    let error = ''
    try {
      const found = await lookup(domain, { all: true, family: this.ipv6 ? 0 : 4 })
      answers = found.map(({ address }) => address)
      return answers
    } catch (failure) {
      error = (failure as NodeJS.ErrnoException).code ?? String(failure)
      throw failure
    } finally {
      this.#tell({
        domain,
        type: this.ipv6 ? 'AAAA' : 'A',
        initiator,
        upstream: 'system',
        cached: false,
        answers,
        error,
        delay: Math.round(performance.now() - started),
        time: new Date().toISOString(),
      })
    }
  }
}

/** The system doesn't tell the time to live of an answer. */
const cacheTtlMs = 10_000
const maxCachedNames = 1000
