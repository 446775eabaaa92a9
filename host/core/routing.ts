import type { ConnectionState } from '../../device/core-protocol.ts'
import type { Configuration, Settings } from './configuration/configuration.ts'
import { rejected } from './core-failure.ts'
import type { Delays } from './delays.ts'
import { globalGroup, Outbounds, type SelectedProxy, unknownName } from './outbounds.ts'
import { type Provider, type ProviderFolders, Providers, type RuleProvider } from './providers.ts'
import { parseAddress } from './rules/address.ts'
import { RuleTable } from './rules/rule-table.ts'
import { parseRule, type Rule, type Target } from './rules/rules.ts'
import { type Destination, Refusal } from './traffic/destination.ts'
import type { Resolver } from './traffic/resolver.ts'

export interface Route extends SelectedProxy, Pick<ConnectionState, 'rule' | 'rulePayload'> {
  outbound: string
}

/** A configuration in use: it finds the proxy or group for each destination. */
export class Routing {
  settings: Settings
  readonly outbounds: Outbounds
  readonly providers: Providers
  readonly #rules: Rule[]
  /** The rules of type RULE-SET, with their positions and lists. */
  readonly #listRules: { at: number; rule: Rule; list: RuleProvider }[]
  readonly #table: RuleTable
  readonly #isEmpty: boolean

  /** Throws when a part of the configuration names a proxy, group or provider that it doesn't have. */
  constructor(
    configuration: Configuration,
    folders: ProviderFolders,
    selected?: Readonly<Record<string, string>>,
    delays?: Delays,
  ) {
    const { settings, proxies, groups, providers, rules } = configuration
    this.settings = settings
    this.#isEmpty = [proxies, groups, providers, rules].every((part) => part.length === 0)
    this.outbounds = new Outbounds(proxies, groups, selected, delays)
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

  /** Loads the providers' stored files. One that can't be read is reported to `warn`, and the rest is used. */
  async loadProviders(warn: (text: string) => void): Promise<void> {
    const load = (provider: Provider) =>
      provider.load().catch((error) => warn(`${provider.name} can’t be loaded: ${error.message}`))
    await Promise.all(this.providers.all.map(load))
    this.takeProvided()
  }

  /** Updates the proxies that come from providers. */
  takeProvided(): void {
    const providers = [...this.providers.proxies.values()]
    this.outbounds.setProvided(providers.flatMap(({ proxies }) => proxies))
  }

  async find(destination: Destination, resolver: Resolver): Promise<Route> {
    // Only the app can make a configuration.
    if (this.#isEmpty) throw new Refusal('There is no configuration', 'Open Torvane to go on')
    const rule = await this.#decide(destination, resolver)
    return { ...rule, ...this.outbounds.find(rule.outbound) }
  }

  /** The direct route, for traffic that bypasses the rules. */
  get pastLines(): Route {
    return { outbound: 'DIRECT', rule: 'bypass', rulePayload: '', ...this.outbounds.find('DIRECT') }
  }

  /**
   * Returns the rule at this position. If that sends traffic directly, an earlier rule goes first that can't be judged
   * yet, as its list isn't loaded or the name has no known address: it may be meant for this destination.
   */
  #protect(position: number, isResolved: boolean): Rule | undefined {
    const rule = this.#rules[position]
    if (!rule || this.outbounds.typeOf(rule.outbound) !== 'direct') return rule
    const waiting = this.#listRules.find(
      ({ at, rule: { outbound }, list }) =>
        at < position && !list.isThere && !/^(direct|reject)/.test(this.outbounds.typeOf(outbound)),
    )
    const isUnjudged = ({ condition, outbound }: Rule) =>
      condition.kind !== 'name' &&
      condition.needsAddress &&
      this.outbounds.typeOf(outbound) !== 'direct'
    const unjudged = isResolved ? undefined : this.#rules.slice(0, position).find(isUnjudged)
    return waiting?.rule ?? unjudged ?? rule
  }

  async #decide({ host, port }: Destination, resolver: Resolver) {
    const { mode } = this.settings
    if (mode !== 'rule') {
      const outbound = mode === 'global' ? globalGroup : 'DIRECT'
      return { outbound, rule: mode, rulePayload: '' }
    }
    const address = parseAddress(host)
    const target: Target = address ? { address, port } : { name: host, port }
    let isResolved = true
    const position = await this.#table.findResolved(target, (name) =>
      // A name without an address matches no range, and goes on to the rules below.
      resolver.lookUp(name, 'rule').catch(() => {
        isResolved = false
        return []
      }),
    )
    const rule = this.#protect(position, isResolved)
    // Traffic that matches no rule must not leave unprotected.
    if (!rule) return { outbound: 'REJECT', rule: '', rulePayload: '' }
    return { outbound: rule.outbound, rule: rule.type, rulePayload: rule.payload }
  }
}
