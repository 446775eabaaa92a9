/*
 * Defines the stored form of a custom profile's proxy group and how JSON becomes one. Input first
 * passes through `upgrade`, which supplies what a plain configuration lacks, and then the fields
 * are read under kebab-case keys, apart from the two names that are kept as they are.
 */
import { snowflake } from '../../common/ids/snowflake.ts'
import {
  bigint,
  boolean,
  integer,
  listOf,
  mapOf,
  oneOf,
  string,
  type ValueOf,
} from '../../common/records/kind.ts'
import { kebabCase, record } from '../../common/records/record.ts'
import { GroupType } from '../groups/group-type.ts'

export const LoadBalanceStrategy = oneOf({
  consistentHashing: 'consistent-hashing',
  roundRobin: 'round-robin',
  stickySessions: 'sticky-sessions',
})
/**
 * Code holds the name, such as `roundRobin`; JSON holds `round-robin`.
 */
export type LoadBalanceStrategy = ValueOf<typeof LoadBalanceStrategy>

/** A proxy group of a custom profile. */
export const ProxyGroup = record(
  {
    profileId: bigint.orNull,
    id: bigint,
    name: string,
    type: GroupType,
    proxies: listOf(string).orNull,
    /** Names of proxy providers. */
    use: listOf(string).orNull,
    usePosition: mapOf(integer).orNull,
    interval: integer.orNull,
    lazy: boolean.orNull,
    disableUDP: boolean.orNull,
    url: string.orNull,
    timeout: integer.orNull,
    maxFailedTimes: integer.orNull,
    filter: string.orNull,
    excludeFilter: string.orNull,
    excludeType: string.orNull,
    expectedStatus: string.orNull,
    tolerance: integer.orNull,
    strategy: LoadBalanceStrategy.orNull,
    hashKey: string.orNull,
    defaultSelected: string.orNull,
    emptyFallback: string.orNull,
    includeAllProxies: boolean.orNull,
    includeAllProviders: boolean.orNull,
    hidden: boolean.orNull,
    icon: string.orNull,
    /** A fractional index key. */
    order: string.orNull,
    memberLayout: listOf(string).orNull,
  },
  {
    keys: kebabCase,
    names: { profileId: 'profileId', memberLayout: 'memberLayout' },
    // Works on the raw JSON, hence the kebab-case keys. An id that is missing or null is replaced
    // by a new one, while an existing id stays. The two flags are spread last, so `include-all:
    // true` overrides a separate `include-all-proxies: false`; any other value of `include-all`
    // adds nothing.
    upgrade: (json) => ({
      ...json,
      id: json.id ?? snowflake.id,
      ...(json['include-all'] === true && {
        'include-all-proxies': true,
        'include-all-providers': true,
      }),
    }),
  },
)
export interface ProxyGroup extends ValueOf<typeof ProxyGroup> {}
