import { isList } from '../common/records/json.ts'
import {
  boolean,
  Kind,
  listOf,
  mapOf,
  oneOf,
  string,
  type ValueOf,
} from '../common/records/kind.ts'
import { kebabCase, record, unknownKeys } from '../common/records/record.ts'

/**
 * The object form pairs each name with its spelling in the core, since 'fake-ip' and 'redir-host'
 * differ from their names.
 */
export const DnsMode = oneOf({
  normal: 'normal',
  fakeIp: 'fake-ip',
  redirHost: 'redir-host',
  hosts: 'hosts',
})
export type DnsMode = ValueOf<typeof DnsMode>

/**
 * Here the names are already the core's spelling, so a plain list is enough.
 */
export const DnsCacheAlgorithm = oneOf(['lru', 'arc'])
export type DnsCacheAlgorithm = ValueOf<typeof DnsCacheAlgorithm>

export const FakeIpFilterMode = oneOf(['blacklist', 'whitelist', 'rule'])
export type FakeIpFilterMode = ValueOf<typeof FakeIpFilterMode>

/** Which answers of the name servers are replaced by the fallback servers'. */
const FallbackFilter = record(
  {
    geoip: boolean.orNull,
    geoipCode: string.orNull,
    geosite: listOf(string).orNull,
    ipcidr: listOf(string).orNull,
    domain: listOf(string).orNull,
    others: unknownKeys,
  },
  { keys: kebabCase },
)

/** A list of servers, or a single one as plain text. */
const servers = new Kind<readonly string[]>(
  (json) => listOf(string).fromJson(isList(json) ? json : [json]),
  (list) => list,
)

/** The core's "dns" section. Null leaves a key out. */
export const Dns = record(
  {
    enable: boolean.orNull,
    listen: string.orNull,
    useHosts: boolean.orNull,
    useSystemHosts: boolean.orNull,
    ipv6: boolean.orNull,
    respectRules: boolean.orNull,
    preferH3: boolean.orNull,
    cacheAlgorithm: DnsCacheAlgorithm.orNull,
    enhancedMode: DnsMode.orNull,
    fakeIpRange: string.orNull,
    fakeIpFilter: listOf(string).orNull,
    fakeIpFilterMode: FakeIpFilterMode.orNull,
    defaultNameserver: listOf(string).orNull,
    /** The name servers for each domain. */
    nameserverPolicy: mapOf(servers).orNull,
    nameserver: listOf(string).orNull,
    fallback: listOf(string).orNull,
    proxyServerNameserver: listOf(string).orNull,
    proxyServerNameserverPolicy: mapOf(servers).orNull,
    directNameserver: listOf(string).orNull,
    fallbackFilter: FallbackFilter.orNull,
    others: unknownKeys,
  },
  { keys: kebabCase },
)
export interface Dns extends ValueOf<typeof Dns> {}
