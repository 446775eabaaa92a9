import { entriesOf, type Json, type JsonObject, objectOf } from '../../common/records/json.ts'
import { issue, type Socks5ChainConfig } from '../socks5-chain-config.ts'
import { type Definition, isLine, nameOf, namesIn, otherTypes, textOf } from './definitions.ts'

/** The sections of a configuration that define or contain lines. */
export interface Lines {
  readonly proxies: readonly Definition[]
  readonly 'proxy-groups': readonly Definition[]
  readonly 'proxy-providers': JsonObject
}

/**
 * Chains the person's own SOCKS5 proxy after each line. The chained proxy takes the line's name, and connects through
 * the original line, which gets a hidden name. So groups, selections and delay tests work as before.
 *
 * If the exit proxy is invalid or not allowed, the lines reject all traffic, which must not leave without it. Lines
 * from proxy providers can't be chained, because only the core knows their names, and are removed.
 */
export function chainLines(
  { proxies, 'proxy-groups': groups, 'proxy-providers': providers }: Lines,
  exit: Socks5ChainConfig,
  isAllowed: boolean,
): Lines {
  const isUsable = isAllowed && issue(exit) === null
  const lines = new Set(proxies.filter(isLine).map(nameOf))
  const chained = proxies.flatMap((proxy) => {
    const name = nameOf(proxy)
    if (!lines.has(name)) return [proxy]
    if (!isUsable) return [{ name, type: 'reject' }]
    return [leaveThrough(exit, name), formerSelf(proxy, lines)]
  })
  const hasGlobal = groups.some((group) => nameOf(group) === 'GLOBAL')
  const allGroups = hasGlobal ? groups : [...groups, globalGroup(proxies, groups)]
  const hasProviders = Object.keys(providers).length > 0
  return {
    proxies: chained,
    'proxy-groups': allGroups.map((group) => withoutProviders(group, hasProviders, lines)),
    'proxy-providers': {},
  }
}

const hidden = 'before the exit: '

function leaveThrough(exit: Socks5ChainConfig, name: string): Definition {
  const { host, port, username, password } = exit
  return {
    name,
    type: 'socks5',
    server: host.trim().replace(/[[\]]/g, ''),
    port,
    ...(username && { username, password }),
    // Without this, the core would skip the proxy for UDP and try the next rule. With it, UDP traffic fails instead.
    udp: true,
    'dialer-proxy': hidden + name,
  }
}

function formerSelf(proxy: Definition, lines: ReadonlySet<string>): Definition {
  const dialer = textOf(proxy['dialer-proxy'])
  return {
    ...proxy,
    name: hidden + nameOf(proxy),
    ...(lines.has(dialer) && { 'dialer-proxy': hidden + dialer }),
  }
}

/** The GLOBAL group of global mode. The one that the core adds by itself would contain the hidden lines too. */
const globalGroup = (
  proxies: readonly Definition[],
  groups: readonly Definition[],
): Definition => ({
  name: 'GLOBAL',
  type: 'select',
  proxies: [...groups, ...proxies].map(nameOf),
  'include-all-providers': true,
  hidden: true,
})

/**
 * Removes providers from a group. If that removes lines, only lines remain, so that the group never connects directly.
 */
function withoutProviders(
  group: Definition,
  hasProviders: boolean,
  lines: ReadonlySet<string>,
): Definition {
  const takesAll = group['include-all'] === true
  const usesProviders =
    takesAll || group['include-all-providers'] === true || namesIn(group.use).length > 0
  const losesLines = hasProviders && usesProviders
  const members = namesIn(group.proxies)
  const kept = entriesOf(group).filter(([key]) => !providerKeys.has(key))
  return {
    ...objectOf(kept),
    proxies: losesLines ? members.filter((name) => lines.has(name)) : members,
    'empty-fallback': 'REJECT',
    ...((takesAll || group['include-all-proxies'] === true) && {
      'include-all-proxies': true,
      'exclude-filter': alsoExclude(`^${hidden}`, group['exclude-filter']),
      ...(losesLines && {
        'exclude-type': [...otherTypes, textOf(group['exclude-type'])].join('|'),
      }),
    }),
  }
}

const providerKeys = new Set(['use', 'include-all', 'include-all-providers'])

/** Adds a pattern to an exclude filter. The flag "(?i)", which ignores case, must stay at the beginning. */
function alsoExclude(pattern: string, filter: Json | undefined): string {
  const [, flags = '', others = ''] = /^((?:\(\?i\))*)(.*)$/s.exec(textOf(filter)) ?? []
  return `${flags}${pattern}${others && `|${others}`}`
}
