import type { DelayState, ProxyState } from '../../device/core-protocol.ts'
import type { GroupDefinition, ProxyDefinition } from './configuration/configuration.ts'
import { Section } from './configuration/section.ts'
import { rejected } from './core-failure.ts'

/** A group with what it has learned. */
interface Group extends Omit<GroupDefinition, 'members'> {
  /** As written; `members` adds what providers and filters give. */
  named: readonly string[]
  members: string[]
  /** What the person chose. A group that tests its members keeps to it while it answers. */
  selected: string
  /** What the last test found best. */
  fastest: string
  testedAt: number
  used: boolean
  /** The member in use, as of a number of changes. */
  current: { name: string; changes: number } | undefined
}

/** How a name of a configuration leads to the proxy that carries the traffic. */
export interface Way {
  proxy: ProxyDefinition
  /** From that proxy back to the first name. */
  chain: string[]
}

/** The proxies and groups of a configuration, with what is selected in each group. */
export class Outbounds {
  readonly #proxies = new Map<string, ProxyDefinition>()
  readonly #groups = new Map<string, Group>()
  /** By proxy and address of the test. */
  readonly #delays = new Map<string, number>()
  /** Counts everything that may move a group to another member. */
  #changes = 0
  #testUrl = ''

  constructor(
    proxies: readonly ProxyDefinition[],
    groups: readonly GroupDefinition[],
    selected: Readonly<Record<string, string>> = {},
  ) {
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

  /** Takes the proxies of all providers, in place of those it had from them. */
  setProvided(provided: readonly ProxyDefinition[]): void {
    this.#changes++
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

  /** Follows the selections, and remembers that the groups on the way are in use. */
  find(name: string): Way {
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

  /** Whether there is a line in the group, or in one within it, or providers may still bring one. */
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
        // A chosen line that is gone, or not there yet, must not give way to a direct connection.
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
        // Sending the traffic through one member only would take another way than the person asked for.
        return 'COMPATIBLE'
    }
  }

  #delay(name: string, url: string): number {
    const group = this.#groups.get(name)
    if (group) return this.#delay(this.#current(group), url)
    return this.#delays.get(`${name}\n${url || this.#testUrl}`) ?? 0
  }

  /** The address for groups that have none of their own. */
  set testUrl(url: string) {
    this.#testUrl = url
    this.#changes++
  }

  setDelay({ name, url, value }: DelayState): void {
    this.#changes++
    this.#delays.set(`${name}\n${url}`, value)
  }

  /** Without a name, a group that tests its members is free to choose again. */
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
    this.#changes++
    return { message: '', changed: this.#current(group) !== before }
  }

  /** Groups first, in the order of the configuration. */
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

  /** The proxies that groups need tested now, each with the address of the test. */
  takeDueTests(now: number): { name: string; url: string }[] {
    const due = new Map<string, { name: string; url: string }>()
    for (const group of this.#groups.values()) {
      if (group.type === 'Selector' || group.type === 'Relay') continue
      const isDue = group.interval > 0 && now - group.testedAt >= group.interval * 1000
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

/** Carries everything in global mode. */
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

/** Hidden, because choosing in it does nothing while rules decide. */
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
