import type { UpdateOptions } from '../../../device/core-protocol.ts'
import { parsePattern } from '../rules/rules.ts'
import { runWithTimeout } from '../run-with-timeout.ts'
import { Section } from './section.ts'

/** The content of a configuration document, each part valid by itself. */
export interface Configuration {
  settings: Settings
  proxies: ProxyDefinition[]
  groups: GroupDefinition[]
  providers: ProviderDefinition[]
  rules: string[]
}

/** The settings that can also change while a configuration is in use. */
export type Settings = Required<Omit<UpdateOptions, 'options'>>

export interface ProxyDefinition {
  name: string
  type: string
  /** The name of the provider that the proxy came from. */
  provider?: string
  options: Section
}

export interface GroupDefinition {
  name: string
  type: GroupType
  members: string[]
  /** Names of the providers whose proxies are members too. */
  use: string[]
  includeAllProxies: boolean
  includeAllProviders: boolean
  /** Selects members among the proxies that `use` and the `include…` options bring in. */
  pick: Filter
  defaultSelected: string
  /** The proxy or group to use when the group has no member. */
  emptyFallback: string
  /** The URL of the group's delay tests. */
  url: string
  /** Seconds between two delay tests; 0 for a single one. */
  interval: number
  /** How many milliseconds a proxy must be faster to be taken instead of the current one. */
  tolerance: number
  lazy: boolean
  hidden: boolean
  icon: string
}

/** The group types as configurations write them, with the names that the core reports. */
const groupTypes = {
  select: 'Selector',
  'url-test': 'URLTest',
  fallback: 'Fallback',
  'load-balance': 'LoadBalance',
  relay: 'Relay',
} as const
export type GroupType = (typeof groupTypes)[keyof typeof groupTypes]

export interface ProviderDefinition {
  kind: 'proxy' | 'rule'
  name: string
  options: Section
}

/** Reads a parsed document. An empty one is a configuration that lets nothing through. */
export function readConfiguration(document: unknown): Configuration {
  const whole = new Section('The configuration', document ?? {})
  return {
    settings: readSettings(whole),
    proxies: whole.sections('proxies').map((section) => readProxy(section)),
    groups: whole.sections('proxy-groups').map(readGroup),
    providers: [
      ...readProviders(whole, 'proxy', 'proxy-providers'),
      ...readProviders(whole, 'rule', 'rule-providers'),
    ],
    rules: whole.texts('rules'),
  }
}

const defaultSettings: Settings = {
  mode: 'rule',
  'mixed-port': 7890,
  'allow-lan': false,
  'log-level': 'info',
  ipv6: true,
  'unified-delay': false,
  'global-ua': '',
  authentication: [],
}

/** Reads the settings. Those that the section doesn't have are taken from `previous`. */
export function readSettings(section: Section, previous = defaultSettings): Settings {
  return {
    mode: section.choice('mode', ['rule', 'global', 'direct'], previous.mode),
    'mixed-port': section.port('mixed-port', previous['mixed-port']),
    'allow-lan': section.flag('allow-lan', previous['allow-lan']),
    'log-level': section.choice(
      'log-level',
      ['debug', 'info', 'warning', 'error', 'silent'],
      previous['log-level'],
    ),
    ipv6: section.flag('ipv6', previous.ipv6),
    'unified-delay': section.flag('unified-delay', previous['unified-delay']),
    'global-ua': section.text('global-ua', previous['global-ua']),
    authentication: section.has('authentication')
      ? section.texts('authentication')
      : previous.authentication,
  }
}

export function readProxy(options: Section, provider?: string): ProxyDefinition {
  const proxy = { name: options.text('name'), type: options.text('type'), provider, options }
  if (proxy.type === 'http' || proxy.type === 'socks5') {
    options.text('server')
    options.port('port')
  }
  return proxy
}

function readGroup(section: Section): GroupDefinition {
  const type = groupTypes[section.choice('type', Object.keys(groupTypes) as GroupKey[])]
  const all = section.flag('include-all', false)
  return {
    name: section.text('name'),
    type,
    members: section.texts('proxies'),
    use: section.texts('use'),
    includeAllProxies: section.flag('include-all-proxies', all),
    includeAllProviders: section.flag('include-all-providers', all),
    pick: readFilter(section),
    defaultSelected: section.text('default-selected', ''),
    emptyFallback: section.text('empty-fallback', ''),
    url: section.text('url', ''),
    interval: section.number('interval', 300),
    tolerance: section.number('tolerance', 0),
    lazy: section.flag('lazy', true),
    hidden: section.flag('hidden', false),
    icon: section.text('icon', ''),
  }
}

type GroupKey = keyof typeof groupTypes

/** Reads the options by which a group or a provider filters proxies. */
export function readFilter(section: Section): Filter {
  const [wanted, unwanted] = ['filter', 'exclude-filter'].map((key) => {
    const text = section.text(key, '')
    return text ? parsePattern(text) : undefined
  })
  const types = section.text('exclude-type', '').toLowerCase().split('|')
  const takes = ({ name, type }: ProxyDefinition) =>
    (wanted?.test(name) ?? true) &&
    !(unwanted?.test(name) ?? false) &&
    !types.includes(type.toLowerCase())
  return (proxies) => runWithTimeout(filterTimeoutMs, () => proxies.filter(takes))
}

export type Filter = (proxies: readonly ProxyDefinition[]) => readonly ProxyDefinition[]

const filterTimeoutMs = 5000

function readProviders(
  whole: Section,
  kind: ProviderDefinition['kind'],
  key: string,
): ProviderDefinition[] {
  return Object.entries(whole.section(key).values).map(([name, values]) => {
    const options = new Section(`The provider "${name}"`, values)
    options.choice('type', ['http', 'file', 'inline'])
    if (kind === 'rule') options.choice('behavior', ['domain', 'ipcidr', 'classical'])
    return { kind, name, options }
  })
}

/**
 * Merges the app's part into a profile: its rules come first, and each of its other keys replaces the profile's. The
 * last rule is the first MATCH that either has.
 */
export function layOver(
  profile: Record<string, unknown>,
  overlay: Record<string, unknown>,
  defaultRules: readonly string[],
  fallbackTarget: string | undefined,
): Record<string, unknown> {
  const first = splitAtMatch(overlay)
  const second = splitAtMatch(profile)
  const match =
    first.match ?? second.match ?? (fallbackTarget ? `MATCH,${fallbackTarget}` : undefined)
  const rules = [
    ...first.rules,
    ...(second.rules.length > 0 ? second.rules : defaultRules),
    ...(match ? [match] : []),
  ]
  return { ...profile, ...overlay, rules }
}

/** Separates the rules from the first MATCH. No rule after it is ever reached. */
function splitAtMatch(document: Record<string, unknown>): { rules: string[]; match?: string } {
  const rules = new Section('The configuration', document).texts('rules')
  const at = rules.findIndex(isMatch)
  return at < 0 ? { rules } : { rules: rules.slice(0, at), match: rules[at] }
}

export const isMatch = (rule: string) => /^\s*MATCH\s*,/i.test(rule)
