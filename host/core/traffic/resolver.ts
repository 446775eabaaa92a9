import dns from 'node:dns/promises'
import type { DnsState } from '../../../device/core-protocol.ts'
import { isLocalName } from '../rules/rules.ts'
import { isLocalhost } from './this-machine.ts'

interface Lookup {
  addresses: Promise<string[]>
  /** As `addresses`, but rejects when a rule has waited long enough. */
  soon: Promise<string[]>
  until: number
  hasFailed: boolean
  /** Where the name led to before. */
  former: string[] | undefined
}

/** Resolves names through the system, and caches the answers for a moment. */
export class Resolver {
  /** Whether names may lead to IPv6 addresses. */
  ipv6 = true
  readonly #tell: (lookup: DnsState) => void
  readonly #known = new Map<string, Lookup>()

  constructor(tell: (lookup: DnsState) => void) {
    this.#tell = tell
  }

  /**
   * Throws when the name has no address. A rule doesn't wait for a silent name server, and remembers its silence: the
   * line may resolve the name itself, unless only this network knows it. Nor does the way to a line's server wait, once
   * it is known: all connections need it.
   */
  lookUp(name: string, initiator: DnsState['initiator']): Promise<string[]> {
    let lookup = this.#known.get(name)
    const former = initiator === 'proxy' ? lookup?.former : undefined
    const isPatient = !former && (initiator !== 'rule' || isLocalName(name))
    if (!lookup || lookup.until <= performance.now() || (lookup.hasFailed && isPatient)) {
      lookup = this.#begin(name, initiator, lookup?.former)
      this.#known.delete(name)
      this.#known.set(name, lookup)
      const oldest = this.#known.keys().next().value
      if (this.#known.size > maxCachedNames && oldest !== undefined) this.#known.delete(oldest)
    }
    if (former) return lookup.soon.catch(() => former)
    return isPatient ? lookup.addresses : lookup.soon
  }

  #begin(name: string, initiator: DnsState['initiator'], former?: string[]): Lookup {
    const started = performance.now()
    const addresses = this.#ask(name, initiator)
    const late = Promise.withResolvers<never>()
    const timer = setTimeout(() => late.reject(new Error('The name server is slow')), ruleWaitMs)
    const soon = Promise.race([addresses, late.promise])
    // Avoids an unhandled rejection.
    soon.catch(() => {})
    const lookup: Lookup = { addresses, soon, until: Infinity, hasFailed: false, former }
    const settle = (hasFailed: boolean) => {
      clearTimeout(timer)
      const now = performance.now()
      // A quick failure costs nothing to repeat, and the network may have come back.
      const failureTtl = now - started < ruleWaitMs ? 0 : silenceTtlMs
      const until = now + (hasFailed ? failureTtl : cacheTtlMs)
      Object.assign(lookup, { soon: addresses, until, hasFailed })
    }
    addresses.then(
      (found) => {
        lookup.former = found
        settle(false)
      },
      () => settle(true),
    )
    return lookup
  }

  forget(): void {
    this.#known.clear()
  }

  async #ask(domain: string, initiator: DnsState['initiator']): Promise<string[]> {
    const started = performance.now()
    let answers: string[] = []
    let error = ''
    try {
      // The system takes only a few look-ups at a time, and these may all wait for a silent name server.
      if (isLocalhost(domain)) return (answers = ['127.0.0.1', '::1'])
      const found = await dns.lookup(domain, { all: true, family: this.ipv6 ? 0 : 4 })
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

/** Fixed, since the system doesn't report the TTL of an answer. */
const cacheTtlMs = 10_000
const silenceTtlMs = 30_000
/** How long a rule waits for a look-up. */
const ruleWaitMs = 1500
const maxCachedNames = 1000
