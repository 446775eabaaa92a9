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

/** Everything about a profile that the core's configuration depends on. */
export interface SetupState {
  readonly profileId: bigint | null
  /** The time of the last download in milliseconds since the epoch, so that each download changes the state. */
  readonly profileLastUpdateDate: number | null
  readonly profileType: ProfileType
  readonly extendType: ExtendType
  readonly overrides: ProfileOverrides

  /** The rules of a custom profile, in order. The fields down to `proxyDialers` are for custom profiles only. */
  readonly rules: readonly Rule[]
  readonly proxyGroups: readonly ProxyGroup[]
  /** All stored rule sets. */
  readonly clashProviders: readonly ClashProvider[]
  /** The ids of other profiles by label, whose proxies the groups can use. */
  readonly profileProviders: ReadonlyMap<string, bigint>
  /** All custom proxies. */
  readonly appProxies: readonly CustomProxy[]
  /** The proxy or group through which a proxy connects, by the proxy's id. */
  readonly proxyDialers: ReadonlyMap<bigint, string>

  /** The rules added to a profile that isn't custom. The fields from here on are for such profiles only. */
  readonly addedRules: readonly Rule[]
  /** The proxy or group for traffic that no rule matches. */
  readonly matchTarget: string | null
  /** A script that rewrites the profile. It replaces the added rules. */
  readonly script: Script | null
}

/** The state without a profile, and the defaults for fields that a profile doesn't use. */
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

/** Reads the state from the database, so that it includes changes that were made just now. */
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
    // Read in one transaction, because the rows refer to each other.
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

/** The app's settings that override those of a profile. */
const overridesOf = (settings: PatchClashConfig): ProfileOverrides => ({
  ...ProfileOverrides.defaults,
  dns: settings.dns,
  dnsOverrideKeys: new Set([...settings.dnsOverrideKeys].filter((key) => appDnsKeys.has(key))),
  tun: settings.tun,
  tunOverrideKeys: settings.tunOverrideKeys,
})
