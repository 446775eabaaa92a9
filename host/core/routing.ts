import type { ConnectionState } from '../../device/core-protocol.ts'
import type { Configuration, Settings } from './configuration/configuration.ts'
import { rejected } from './core-failure.ts'
import { globalGroup, Outbounds, unknownName, type Way } from './outbounds.ts'
import { type Provider, type ProviderFolders, Providers, type RuleProvider } from './providers.ts'
import { parseAddress } from './rules/address.ts'
import { RuleTable } from './rules/rule-table.ts'
import { parseRule, type Rule, type Target } from './rules/rules.ts'
import type { Destination } from './traffic/destination.ts'
import type { Resolver } from './traffic/resolver.ts'

export interface Route extends Way, Pick<ConnectionState, 'rule' | 'rulePayload'> {
  outbound: string
}

/** A configuration at work: it knows for every destination which way to take. */
export class Routing {
  settings: Settings
  readonly outbounds: Outbounds
  readonly providers: Providers
  readonly #rules: Rule[]
  /** Those whose conditions stand in a list of their own, with their positions. */
  readonly #listRules: { at: number; rule: Rule; list: RuleProvider }[]
  readonly #table: RuleTable
  readonly #isEmpty: boolean

  /** Fails when a part of the configuration names something that isn't there. */
  constructor(
    configuration: Configuration,
    folders: ProviderFolders,
    selected: Readonly<Record<string, string>> = {},
  ) {
    const { settings, proxies, groups, providers, rules } = configuration
    this.settings = settings
    this.#isEmpty = [proxies, groups, providers, rules].every((part) => part.length === 0)
    this.outbounds = new Outbounds(proxies, groups, selected)
    this.providers = new Providers(providers, folders)
    for (const { name, use } of groups)
      for (const provider of use)
        if (!this.providers.proxies.has(provider))
          throw rejected(`The group "${name}" uses "${provider}", which is no provider.`)
    this.#rules = rules.map((line) => parseRule(line, this.providers.rules))
    for (const { outbound, type, payload } of this.#rules)
      if (!this.outbounds.has(outbound))
        throw unknownName(`The rule "${type},${payload}"`, outbound)
    this.#listRules = this.#rules.flatMap((rule, at) => {
      const list = rule.type === 'RULE-SET' && this.providers.rules.get(rule.payload)
      return list ? { at, rule, list } : []
    })
    this.#table = new RuleTable(this.#rules.map(({ condition }) => condition))
  }

  /** Reads the files that are there. One that can't be read costs only what it would have given. */
  async loadProviders(warn: (text: string) => void): Promise<void> {
    const load = (provider: Provider) =>
      provider.load().catch((error) => warn(`${provider.name} can’t be loaded: ${error.message}`))
    await Promise.all(this.providers.all.map(load))
    this.takeProvided()
  }

  /** Takes the proxies that the providers have by now. */
  takeProvided(): void {
    const providers = [...this.providers.proxies.values()]
    this.outbounds.setProvided(providers.flatMap(({ proxies }) => proxies))
  }

  async find(destination: Destination, resolver: Resolver): Promise<Route> {
    const rule = await this.#decide(destination, resolver)
    return { ...rule, ...this.outbounds.find(rule.outbound) }
  }

  /** The way of what the connection doesn't take at all. */
  get pastLines(): Route {
    return { outbound: 'DIRECT', rule: 'bypass', rulePayload: '', ...this.outbounds.find('DIRECT') }
  }

  /**
   * The rule at this position. But while the list of an earlier rule isn't there, nobody knows what it protects, and
   * its line takes what would leave without one.
   */
  #protect(position: number): Rule | undefined {
    const rule = this.#rules[position]
    if (!rule || this.outbounds.typeOf(rule.outbound) !== 'direct') return rule
    const waiting = this.#listRules.find(
      ({ at, rule: { outbound }, list }) =>
        at < position && !list.isThere && !/^(direct|reject)/.test(this.outbounds.typeOf(outbound)),
    )
    return waiting?.rule ?? rule
  }

  async #decide({ host, port }: Destination, resolver: Resolver) {
    // What no rule speaks of must not leave unprotected, nor anything while there is no configuration.
    const nothing = { outbound: 'REJECT', rule: '', rulePayload: '' }
    if (this.#isEmpty) return nothing
    const { mode } = this.settings
    if (mode !== 'rule') {
      const outbound = mode === 'global' ? globalGroup : 'DIRECT'
      return { outbound, rule: mode, rulePayload: '' }
    }
    const address = parseAddress(host)
    const target: Target = address ? { address, port } : { name: host, port }
    const position = await this.#table.findResolved(target, (name) =>
      // A name without an address matches no range, and goes on to the rules below.
      resolver.lookUp(name, 'rule').catch(() => []),
    )
    const rule = this.#protect(position)
    if (!rule) return nothing
    return { outbound: rule.outbound, rule: rule.type, rulePayload: rule.payload }
  }
}
