import type { UpdateOptions } from '../../../device/core-protocol.ts'
import { limited } from '../limited.ts'
import { parsePattern } from '../rules/rules.ts'
import { Section } from './section.ts'

/** What a configuration document says, each part checked by itself. */
export interface Configuration {
  settings: Settings
  proxies: ProxyDefinition[]
  groups: GroupDefinition[]
  providers: ProviderDefinition[]
  rules: string[]
}

/** What can also be changed without a new configuration. */
export type Settings = Required<Omit<UpdateOptions, 'options'>>

export interface ProxyDefinition {
  name: string
  type: string
  /** The name of the provider that it came from. */
  provider?: string
  options: Section
}

export interface GroupDefinition {
  name: string
  type: GroupType
  members: string[]
  /** Providers whose proxies are members too. */
  use: string[]
  includeAllProxies: boolean
  includeAllProviders: boolean
  /** Picks members from proxies that are not named as such. */
  pick: Filter
  defaultSelected: string
  /** Stands in when the group has no member. */
  emptyFallback: string
  /** Of the test by which the group chooses. */
  url: string
  /** In seconds; without one, the group tests once. */
  interval: number
  /** How many milliseconds a proxy must be faster to be taken instead of the current one. */
  tolerance: number
  lazy: boolean
  hidden: boolean
  icon: string
}

/** As the core reports them; the keys are as configurations write them. */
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

/** An empty document is a configuration too: one that lets nothing through. */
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

/** What the section doesn't name stays as it is in `previous`. */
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

/** Reads the options by which a group or a provider picks proxies. */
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
  return (proxies) => limited(longestPicking, () => proxies.filter(takes))
}

export type Filter = (proxies: readonly ProxyDefinition[]) => readonly ProxyDefinition[]

/** In milliseconds. */
const longestPicking = 5000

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
 * Lays the app's part over a profile: its rules come first, and every other key takes the place of the profile's. The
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

/** Nothing after a MATCH is ever reached. */
function splitAtMatch(document: Record<string, unknown>): { rules: string[]; match?: string } {
  const rules = new Section('The configuration', document).texts('rules')
  const at = rules.findIndex(isMatch)
  return at < 0 ? { rules } : { rules: rules.slice(0, at), match: rules[at] }
}

export const isMatch = (rule: string) => /^\s*MATCH\s*,/i.test(rule)
