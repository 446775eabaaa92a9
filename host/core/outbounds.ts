import type { ProxyState } from '../../device/core-protocol.ts'
import type { GroupDefinition, ProxyDefinition } from './configuration/configuration.ts'
import { Section } from './configuration/section.ts'
import { rejected } from './core-failure.ts'
import { Delays } from './delays.ts'

/** A group with its state. */
interface Group extends Omit<GroupDefinition, 'members'> {
  /** The members that the configuration names; `members` adds those from providers and filters. */
  named: readonly string[]
  members: string[]
  /** The member that the person chose. A group that tests its members uses it only while it answers. */
  selected: string
  /** The fastest member by the last tests, with `tolerance` considered. */
  fastest: string
  testedAt: number
  used: boolean
  /** The cached choice of a member, which holds until `#changes` grows. */
  current: { name: string; changes: number } | undefined
}

/** The proxy that a name leads to, through the members in use of its groups. */
export interface SelectedProxy {
  proxy: ProxyDefinition
  /** The names from that proxy back to the first one. */
  chain: string[]
}

/** The proxies and groups of a configuration, with what is selected in each group. */
export class Outbounds {
  readonly #proxies = new Map<string, ProxyDefinition>()
  readonly #groups = new Map<string, Group>()
  readonly #delays: Delays
  /** Counts the changes after which a group may use another member, together with those of the delays. */
  #ownChanges = 0
  #testUrl = ''

  constructor(
    proxies: readonly ProxyDefinition[],
    groups: readonly GroupDefinition[],
    selected: Readonly<Record<string, string>> = {},
    delays = new Delays(),
  ) {
    this.#delays = delays
    for (const proxy of [...builtIn, ...proxies]) {
      if (this.#proxies.has(proxy.name)) throw twice(proxy.name)
      this.#proxies.set(proxy.name, proxy)
    }
    const global = groups.some(({ name }) => name === globalGroup) ? [] : [allLines(groups)]
    for (const { members, ...definition } of [...groups, ...global]) {
      const { name } = definition
      if (this.has(name)) throw twice(name)
      const state = { named: members, members: [], testedAt: 0, used: false, current: undefined }
      const chosen = { selected: selected[name] ?? '', fastest: '' }
      this.#groups.set(name, { ...definition, ...state, ...chosen })
    }
    this.setProvided([])
    this.#checkNames()
  }

  has(name: string): boolean {
    return this.#proxies.has(name) || this.#groups.has(name)
  }

  get #changes(): number {
    return this.#ownChanges + this.#delays.changes
  }

  /** Replaces the proxies that came from providers. */
  setProvided(provided: readonly ProxyDefinition[]): void {
    this.#ownChanges++
    for (const [name, { provider }] of this.#proxies) if (provider) this.#proxies.delete(name)
    for (const proxy of provided) if (!this.has(proxy.name)) this.#proxies.set(proxy.name, proxy)
    const known = [...this.#proxies.values()].filter((proxy) => !builtIn.includes(proxy))
    for (const group of this.#groups.values()) {
      const others = known.filter(({ provider }) =>
        provider
          ? group.includeAllProviders || group.use.includes(provider)
          : group.includeAllProxies,
      )
      group.members = [...new Set([...group.named, ...group.pick(others).map(({ name }) => name)])]
      if (group.members.length === 0) group.members = [group.emptyFallback || 'COMPATIBLE']
    }
  }

  #checkNames(): void {
    for (const { name, named, emptyFallback } of this.#groups.values())
      for (const member of [...named, ...(emptyFallback ? [emptyFallback] : [])])
        if (!this.has(member)) throw unknownName(`The group "${name}"`, member)
    for (const { name, options } of this.#proxies.values()) {
      const dialer = options.text('dialer-proxy', '')
      if (dialer && !this.has(dialer)) throw unknownName(`The proxy "${name}"`, dialer)
    }
    const checked = new Set<string>()
    for (const name of this.#groups.keys()) this.#refuseLoop(name, [], checked)
  }

  #refuseLoop(name: string, path: readonly string[], checked: Set<string>): void {
    if (path.includes(name)) throw rejected(`The group "${name}" contains itself.`)
    if (checked.has(name)) return
    for (const member of this.#groups.get(name)?.members ?? [])
      this.#refuseLoop(member, [...path, name], checked)
    checked.add(name)
  }

  /** Finds the proxy behind a name, and marks the groups on the way as used. */
  find(name: string): SelectedProxy {
    const chain = [name]
    for (let group = this.#groups.get(name); group; group = this.#groups.get(chain[0] ?? '')) {
      group.used = true
      chain.unshift(this.#current(group))
    }
    const proxy = this.#proxies.get(chain[0] ?? '')
    if (!proxy) throw rejected(`There is no proxy "${chain[0]}".`)
    return { proxy, chain }
  }

  /** The type of the proxy that would carry the traffic. */
  typeOf(name: string): string {
    const group = this.#groups.get(name)
    return group ? this.typeOf(this.#current(group)) : (this.#proxies.get(name)?.type ?? '')
  }

  /** Whether the group or one within it has a line, or may still get one from a provider. */
  holdsLine(name: string, hasProviders: boolean, checked = new Set<string>()): boolean {
    const group = this.#groups.get(name)
    if (!group) return !/^(direct|reject|compatible)/.test(this.typeOf(name))
    if (checked.has(name)) return false
    checked.add(name)
    return (
      (hasProviders && group.includeAllProviders) ||
      group.use.length > 0 ||
      group.members.some((member) => this.holdsLine(member, hasProviders, checked))
    )
  }

  #current(group: Group): string {
    if (group.current?.changes !== this.#changes)
      group.current = { name: this.#choose(group), changes: this.#changes }
    return group.current.name
  }

  #choose(group: Group): string {
    const { members, type, selected, defaultSelected } = group
    const first = members[0] ?? ''
    if (isPreferable(type) && members.includes(selected) && this.#delay(selected, group.url) >= 0)
      return selected
    switch (type) {
      case 'Selector':
        if (members.includes(selected)) return selected
        // A chosen line that is missing must not be replaced by a direct connection.
        if (selected) return members.find((name) => this.typeOf(name) !== 'direct') ?? 'COMPATIBLE'
        return members.includes(defaultSelected) ? defaultSelected : first
      case 'URLTest': {
        const fastest = members
          .map((name) => ({ name, delay: this.#delay(name, group.url) }))
          .filter(({ delay }) => delay > 0)
          .sort((one, other) => one.delay - other.delay)[0]
        if (!fastest) return first
        const delay = members.includes(group.fastest) ? this.#delay(group.fastest, group.url) : 0
        if (delay <= 0 || delay > fastest.delay + group.tolerance) group.fastest = fastest.name
        return group.fastest
      }
      case 'Fallback':
      case 'LoadBalance':
        return members.find((name) => this.#delay(name, group.url) > 0) ?? first
      case 'Relay':
        // A relay through all members isn't supported, and through a single one it isn't what the person asked for.
        return 'COMPATIBLE'
    }
  }

  #delay(name: string, url: string): number {
    const group = this.#groups.get(name)
    if (group) return this.#delay(this.#current(group), url)
    const proxy = this.#proxies.get(name)
    return proxy ? this.#delays.of(proxy, url || this.#testUrl) : 0
  }

  /** The test URL of groups that have none of their own. */
  set testUrl(url: string) {
    this.#testUrl = url
    this.#ownChanges++
  }

  /** Selects a member. With an empty name, a group that tests its members chooses by itself again. */
  select(groupName: string, name: string): { message: string; changed: boolean } {
    const group = this.#groups.get(groupName)
    const refuse = (message: string) => ({ message, changed: false })
    if (!group) return refuse(`There is no group "${groupName}".`)
    const prefers = isPreferable(group.type)
    if (group.type !== 'Selector' && !prefers) return refuse(`"${groupName}" chooses by itself.`)
    if (!group.members.includes(name) && (name || !prefers))
      return refuse(`"${name}" is not in "${groupName}".`)
    const before = this.#current(group)
    group.selected = name
    this.#ownChanges++
    return { message: '', changed: this.#current(group) !== before }
  }

  /** Lists all groups and proxies, groups first, in the order of the configuration. */
  list(): { proxies: Record<string, ProxyState>; all: string[] } {
    const groups = [...this.#groups.values()].map((group): ProxyState => {
      const { name, type, members: all, hidden, url, icon } = group
      return { name, type, all, now: this.#current(group), hidden, testUrl: url || undefined, icon }
    })
    const proxies = [...this.#proxies.values()].map(({ name, type, provider }): ProxyState => {
      return { name, type: reportedTypes[type] ?? type, 'provider-name': provider }
    })
    const states = [...groups, ...proxies]
    return {
      proxies: Object.fromEntries(states.map((state) => [state.name, state])),
      all: states.map(({ name }) => name),
    }
  }

  /** Returns the delay tests that are due, and counts them as done. */
  takeDueTests(now: number): { name: string; url: string }[] {
    const due = new Map<string, { name: string; url: string }>()
    for (const group of this.#groups.values()) {
      if (group.type === 'Selector' || group.type === 'Relay') continue
      const interval = Math.min(group.interval * 1000, this.#delays.retryDelayMs)
      const isDue = group.interval > 0 && now - group.testedAt >= interval
      if (group.testedAt > 0 && !(isDue && (group.used || !group.lazy))) continue
      Object.assign(group, { testedAt: now, used: false })
      for (const member of group.members) {
        const url = group.url || this.#testUrl
        if (!url) continue
        const name = this.find(member).proxy.name
        due.set(`${name}\n${url}`, { name, url })
      }
    }
    return [...due.values()]
  }
}

/** Whether a person may prefer a member although the group chooses by itself. */
const isPreferable = (type: GroupDefinition['type']): boolean =>
  type === 'URLTest' || type === 'Fallback'

/** The group that carries all traffic in global mode. */
export const globalGroup = 'GLOBAL'

/** COMPATIBLE stands in for a group without members. It lets nothing through: such a group must not leak. */
const builtIn: readonly ProxyDefinition[] = [
  ['DIRECT', 'direct'],
  ['REJECT', 'reject'],
  ['REJECT-DROP', 'reject-drop'],
  ['COMPATIBLE', 'compatible'],
].map(([name = '', type = '']) => ({ name, type, options: new Section(name, {}) }))

const reportedTypes: Readonly<Record<string, string>> = {
  direct: 'Direct',
  reject: 'Reject',
  'reject-drop': 'RejectDrop',
  compatible: 'Compatible',
  http: 'Http',
  socks5: 'Socks5',
}

/** The group "GLOBAL" for a configuration without one. It is hidden, since it has no effect in rule mode. */
function allLines(groups: readonly GroupDefinition[]): GroupDefinition {
  return {
    name: globalGroup,
    type: 'Selector',
    members: groups.map(({ name }) => name),
    use: [],
    includeAllProxies: true,
    includeAllProviders: true,
    pick: (proxies) => proxies,
    defaultSelected: '',
    emptyFallback: '',
    url: '',
    interval: 0,
    tolerance: 0,
    lazy: true,
    hidden: true,
    icon: '',
  }
}

const twice = (name: string) => rejected(`There are two proxies or groups named "${name}".`)

export const unknownName = (user: string, name: string) =>
  rejected(`${user} names "${name}", which is neither a proxy nor a group.`)
