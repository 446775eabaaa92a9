import { toMd5 } from '../../common/encodings/to-md5.ts'
import { uniqueLabelFor } from '../../common/ids/unique-label.ts'
import { entriesOf, type JsonObject, objectOf } from '../../common/records/json.ts'
import { listOf, readAt, string } from '../../common/records/kind.ts'
import { sameContent } from '../../common/records/same-content.ts'
import { writeYaml } from '../../common/records/write-yaml.ts'
import { ProxyGroup } from '../custom/proxy-group.ts'
import { ruleLine } from '../rules/rule.ts'
import { type Definition, definitionsOf, nameOf } from './definitions.ts'
import { chainLines, type Lines } from './exit-chain.ts'
import { lineGroupOf } from './line-group.ts'
import type { MakeRealProfileState } from './make-real-profile-state.ts'
import { type OpenState, ownSettings } from './own-settings.ts'
import { keepFilesIn } from './provider-files.ts'
import { openProfile } from './raw-profile.ts'
import { defaultRules, matchTargetOf, routeRules, rulesBeforeMatch } from './rules.ts'

export interface RealProfile {
  readonly counts: { readonly groups: number; readonly proxies: number; readonly rules: number }
  /** A digest of the configuration. */
  readonly md5: string
  /** In UTF-8, ready to be written to a file. */
  readonly yaml: Uint8Array
}

/**
 * Builds the core's configuration: the profile with the overrides of the app and the person. If the core reads the
 * profile itself, only the overrides are written.
 */
export function makeRealProfile(given: MakeRealProfileState): RealProfile {
  const profile = openProfile(given.rawConfig)
  const state = { ...given, rawConfig: profile }
  const { profileId, profilesPath, socks5Chain } = state
  const isWhole = state.fallbackTarget === null
  const files = `${profilesPath}/providers/${profileId}`
  const named: Lines = {
    proxies: definitionsOf(profile, 'proxies'),
    'proxy-groups': groupsOf(state),
    'proxy-providers': {
      ...keepFilesIn(`${files}/proxies`, profile['proxy-providers']),
      ...Object.fromEntries(state.injectedProxyProviders),
    },
  }
  const lines = socks5Chain.enabled
    ? chainLines(named, socks5Chain, state.socks5ChainAllowed)
    : named
  const rules = rulesOf(state, lineGroupOf(named), isWhole)
  const upper: JsonObject = {
    ...ownSettings(state),
    ...withoutSame({ ...lines }, profile),
    'rule-providers': {
      ...keepFilesIn(`${files}/rules`, profile['rule-providers']),
      ...Object.fromEntries(state.injectedRuleProviders),
    },
    rules,
  }
  const yaml = new TextEncoder().encode(writeYaml(isWhole ? layOver(profile, upper) : upper))
  const { proxies, 'proxy-groups': groups } = lines
  const counts = { groups: groups.length, proxies: proxies.length, rules: rules.length }
  return { counts, md5: toMd5(yaml), yaml }
}

/** The entries that differ from the profile's. */
const withoutSame = (parts: JsonObject, profile: JsonObject): JsonObject =>
  objectOf(entriesOf(parts).filter(([key, part]) => !sameContent(part, profile[key])))

const layOver = (profile: JsonObject, upper: JsonObject): JsonObject =>
  objectOf(Object.entries({ ...profile, ...upper }).filter(([, value]) => value !== null))

/** The groups of the configuration. If the profile has none, one is added, so that a line can be chosen. */
function groupsOf({ rawConfig, proxyGroups }: OpenState): Lines['proxy-groups'] {
  const groups = [...definitionsOf(rawConfig, 'proxy-groups'), ...proxyGroups.map(definitionOf)]
  if (groups.length > 0) return groups
  const proxies = new Set(definitionsOf(rawConfig, 'proxies').map(nameOf))
  const name = uniqueLabelFor('PROXY', '', (label) => proxies.has(label))
  return [{ name, type: 'select', 'include-all': true, 'empty-fallback': 'REJECT' }]
}

const definitionOf = (group: ProxyGroup): Definition =>
  objectOf(
    entriesOf(ProxyGroup.toJson(group)).filter(
      ([key, value]) => value !== null && !appKeys.has(key),
    ),
  )

/** Keys of a group that only the app uses. */
const appKeys = new Set(['profileId', 'id', 'order', 'memberLayout'])

/** The first matching rule applies, so the person's own rules come first and MATCH comes last. */
function rulesOf(state: OpenState, lineGroup: string, isWhole: boolean): string[] {
  const { rawConfig, domainRoutes, matchTarget } = state
  const own = [...routeRules(domainRoutes, lineGroup), ...state.addedRules.map(ruleLine)]
  const target = matchTargetOf(own) ?? matchTarget?.trim()
  const match = (name: string) => `MATCH,${name}`
  if (!isWhole) return [...rulesBeforeMatch(own), ...(target ? [match(target)] : [])]

  const listed = readAt('rules', ruleLines, rawConfig.rules ?? null)
  const profiles = [...listed, ...state.rules.map(ruleLine)]
  const others = rulesBeforeMatch(profiles)
  return [
    ...rulesBeforeMatch(own),
    ...(others.length === 0 && state.geoRouting ? defaultRules : others),
    match(target || matchTargetOf(profiles) || lineGroup),
  ]
}

const ruleLines = listOf(string).or([])
