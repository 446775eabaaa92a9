import type { CustomProxy } from '../core/custom-proxy.ts'
import type { ProxyGroup } from '../core/proxy-group.ts'
import type { Rule } from '../core/rule.ts'
import type { ClashProvider } from '../profiles/clash-provider.ts'
import type { ExtendType, ProfileType } from '../profiles/profile.ts'
import type { Script } from '../profiles/script.ts'
import { ProfileOverrides } from '../settings/profile-overrides.ts'

/** What applying a profile needs to know of it. While this stays the same, there is nothing to apply. */
export interface SetupState {
  readonly profileId: bigint | null
  /** Milliseconds since the epoch. Another download is another state. */
  readonly profileLastUpdateDate: number | null
  readonly profileType: ProfileType
  readonly extendType: ExtendType
  readonly overrides: ProfileOverrides

  /** Of a custom profile, from here on: its own rules and groups, in their order. */
  readonly rules: readonly Rule[]
  readonly proxyGroups: readonly ProxyGroup[]
  /** All rule sets of the person. */
  readonly clashProviders: readonly ClashProvider[]
  /** The other profiles, which its groups can draw proxies from: ids by their labels. */
  readonly profileProviders: ReadonlyMap<string, bigint>
  /** All proxies of the person. */
  readonly appProxies: readonly CustomProxy[]
  /** What a proxy dials through, by the id of the proxy. */
  readonly proxyDialers: ReadonlyMap<bigint, string>

  /** Of any other profile, from here on: the rules added to it. */
  readonly addedRules: readonly Rule[]
  /** Takes what no rule matches. */
  readonly matchTarget: string | null
  /** Rewrites the profile in place of the added rules. */
  readonly script: Script | null
}

/** Without a profile; what a profile has no use for stays like this. */
export const emptySetupState: SetupState = {
  profileId: null,
  profileLastUpdateDate: null,
  profileType: 'file',
  extendType: 'standard',
  overrides: ProfileOverrides.defaults,
  rules: [],
  proxyGroups: [],
  clashProviders: [],
  profileProviders: new Map(),
  appProxies: [],
  proxyDialers: new Map(),
  addedRules: [],
  matchTarget: null,
  script: null,
}
