import {
  entriesOf,
  isObject,
  type Json,
  type JsonObject,
  objectOf,
} from '../common/records/json.ts'
import { anyJson, mapOf, setOf, string, type ValueOf } from '../common/records/kind.ts'
import { kebabCase, record } from '../common/records/record.ts'
import { salvaging } from '../common/records/salvage.ts'
import { Dns } from './dns.ts'
import { Sniffer } from './sniffer.ts'
import { Tun } from './tun.ts'

const overrideKeys = setOf(string).or(new Set())

/** The person's changes to one profile: the overridden keys of each section. */
export const ProfileOverrides = salvaging(
  'profile overrides',
  record(
    {
      dns: salvaging('dns config', Dns).or(Dns.defaults),
      dnsOverrideKeys: overrideKeys,
      ntp: mapOf(anyJson).or(new Map()),
      ntpOverrideKeys: overrideKeys,
      sniffer: salvaging('sniffer config', Sniffer).or(Sniffer.defaults),
      snifferOverrideKeys: overrideKeys,
      tun: salvaging('tun override', Tun).or(Tun.defaults),
      tunOverrideKeys: overrideKeys,
      /** Options of proxy providers by name, with the core's own keys. */
      proxyProviders: mapOf(mapOf(anyJson)).or(new Map()),
    },
    { keys: kebabCase },
  ),
)
export interface ProfileOverrides extends ValueOf<typeof ProfileOverrides> {}

/** The chosen keys of a section. "fallback-filter.geoip" chooses a nested key. */
export function chosenKeys(
  section: JsonObject,
  keys: ReadonlySet<string>,
  within = '',
): JsonObject {
  const chosen = entriesOf(section).flatMap(([key, value]): [string, Json][] => {
    if (keys.has(within + key)) return [[key, value]]
    const inner = isObject(value) ? chosenKeys(value, keys, `${within}${key}.`) : {}
    return Object.keys(inner).length > 0 ? [[key, inner]] : []
  })
  return objectOf(chosen)
}

/** Merges the app's overrides of the TUN section into the profile's, which take precedence. */
export function overAppTun(
  overrides: ProfileOverrides,
  appTun: Tun,
  appKeys: ReadonlySet<string>,
): ProfileOverrides {
  const { tun, tunOverrideKeys: ownKeys } = overrides
  return {
    ...overrides,
    tun: Tun.fromJson({ ...Tun.toJson(appTun), ...chosenKeys(Tun.toJson(tun), ownKeys) }),
    tunOverrideKeys: new Set([...appKeys, ...ownKeys]),
  }
}

/** The overrides with renamed proxy providers. */
export function renamedProxyProviders(
  overrides: ProfileOverrides,
  names: ReadonlyMap<string, string>,
): ProfileOverrides {
  const proxyProviders = new Map(
    Array.from(overrides.proxyProviders, ([name, options]) => [names.get(name) ?? name, options]),
  )
  return { ...overrides, proxyProviders }
}
