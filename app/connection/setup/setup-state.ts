import type { CustomProxy } from '../../core/custom/custom-proxy.ts'
import type { ProxyGroup } from '../../core/custom/proxy-group.ts'
import type { Rule } from '../../core/rules/rule.ts'
import type { Connection } from '../../database/connection.ts'
import {
  queryCustomProxies,
  queryProxyDialers,
} from '../../profiles/custom/custom-proxies-table.ts'
import { queryProxyGroups } from '../../profiles/custom/proxy-groups-table.ts'
import type { ExtendType, Profile, ProfileType } from '../../profiles/profile.ts'
import { profileProvider, profileProvidersProvider } from '../../profiles/profiles.ts'
import type { ClashProvider } from '../../profiles/rule-sets/clash-provider.ts'
import { queryClashProviders } from '../../profiles/rule-sets/clash-providers-table.ts'
import { queryAddedRules, queryProfileRules } from '../../profiles/rules/rules-table.ts'
import type { Script } from '../../profiles/scripts/script.ts'
import { queryScript } from '../../profiles/scripts/scripts-table.ts'
import { appDnsKeys } from '../../settings/config.ts'
import type { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { overAppTun, ProfileOverrides } from '../../settings/profile-overrides.ts'
import type { Access } from '../../state/container/scope.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'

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

/** Always reads the rows anew: what the person has just changed in them counts. */
export async function readSetupState(
  profileId: bigint | null,
  read: Access['read'],
): Promise<SetupState> {
  const profile = read(profileProvider(profileId))
  if (!profile) return emptySetupState
  const isCustom = profile.type === 'custom'
  const settings = read(patchClashConfigProvider)
  const partsOf = isCustom ? partsOfCustom : partsOfOther
  return {
    ...emptySetupState,
    profileId: profile.id,
    profileLastUpdateDate: profile.lastUpdateDate?.getTime() ?? null,
    profileType: profile.type,
    extendType: profile.extendType,
    overrides: isCustom
      ? overAppTun(profile.overrides, settings.tun, settings.tunOverrideKeys)
      : overridesOf(settings),
    profileProviders: isCustom ? read(profileProvidersProvider) : new Map(),
    // They refer to each other: they must be of one moment.
    ...(await read(databaseProvider).transaction((rows) => partsOf(profile, rows))),
  }
}

async function partsOfCustom({ id }: Profile, rows: Connection): Promise<Partial<SetupState>> {
  const dialers = await rows.get(queryProxyDialers(id))
  return {
    rules: await rows.get(queryProfileRules(id)),
    proxyGroups: await rows.get(queryProxyGroups(id)),
    clashProviders: await rows.get(queryClashProviders()),
    appProxies: await rows.get(queryCustomProxies()),
    proxyDialers: new Map(dialers.map(({ proxyId, target }) => [proxyId, target])),
  }
}

async function partsOfOther(profile: Profile, rows: Connection): Promise<Partial<SetupState>> {
  const { id, extendType, matchTarget, scriptId } = profile
  if (extendType === 'standard') {
    return { addedRules: await rows.get(queryAddedRules(id)), matchTarget }
  }
  const [script = null] = scriptId === null ? [] : await rows.get(queryScript(scriptId))
  return { script }
}

/** What the app's own settings put in place of a profile's. */
const overridesOf = (settings: PatchClashConfig): ProfileOverrides => ({
  ...ProfileOverrides.defaults,
  dns: settings.dns,
  dnsOverrideKeys: new Set([...settings.dnsOverrideKeys].filter((key) => appDnsKeys.has(key))),
  tun: settings.tun,
  tunOverrideKeys: settings.tunOverrideKeys,
})
