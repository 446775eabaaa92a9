import type { JsonObject } from '../../common/records/json.ts'
import type { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import type { ProfileOverrides } from '../../settings/profile-overrides.ts'
import type { ProxyGroup } from '../custom/proxy-group.ts'
import type { DomainRoutes } from '../rules/domain-route.ts'
import type { Rule } from '../rules/rule.ts'
import type { Socks5ChainConfig } from '../socks5-chain-config.ts'
import type { RawProfile } from './raw-profile.ts'

/** The input for building the core's configuration. Plain data, which can be sent to a worker. */
export interface MakeRealProfileState {
  readonly profilesPath: string
  readonly profileId: bigint
  /** The parsed profile; for a custom profile, only its proxies. */
  readonly rawConfig: RawProfile
  readonly realPatchConfig: PatchClashConfig
  readonly overrides: ProfileOverrides
  readonly bypassPrivateRoute: boolean
  readonly keepEmptyDnsOverrides: boolean
  readonly appendSystemDns: boolean
  /** The groups of a custom profile. */
  readonly proxyGroups: readonly ProxyGroup[]
  /** The rules of a custom profile. */
  readonly rules: readonly Rule[]
  /** Rules that come before those of a profile that is not custom. */
  readonly addedRules: readonly Rule[]
  readonly defaultUA: string
  /** Each "user:password". */
  readonly authentication: readonly string[]
  /** Definitions by name. */
  readonly injectedProxyProviders: ReadonlyMap<string, JsonObject>
  readonly injectedRuleProviders: ReadonlyMap<string, JsonObject>
  /** The target of traffic that no rule matches. */
  readonly matchTarget: string | null
  readonly geoRouting: boolean
  readonly fallbackTarget: string | null
  readonly hasProfileGroups: boolean
  readonly safeMode: boolean
  readonly socks5Chain: Socks5ChainConfig
  readonly socks5ChainAllowed: boolean
  readonly domainRoutes: DomainRoutes
}
