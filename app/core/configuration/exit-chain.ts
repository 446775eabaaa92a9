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
 * Lets all lines leave through the person's own SOCKS5 proxy: each keeps its name, and dials its former self under a
 * hidden one. Groups, selections and delay tests go on as before, and no line is left without the exit.
 *
 * An exit that may not or can't be used stops what would have gone through a line: it must not leave another way.
 * For the same reason the lines of providers are left out, whose names only the core gets to know.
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
    // For UDP, a core skips proxies without it and follows the next rule. With this, such traffic fails instead.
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

/** Removes providers from a group. One that loses lines keeps only lines, so that none connects directly instead. */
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

/** Adds a pattern to an exclude filter. A "(?i)", which ignores case, only works at the beginning, and so stays there. */
function alsoExclude(pattern: string, filter: Json | undefined): string {
  const [, flags = '', others = ''] = /^((?:\(\?i\))*)(.*)$/s.exec(textOf(filter)) ?? []
  return `${flags}${pattern}${others && `|${others}`}`
}
