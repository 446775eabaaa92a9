/*
 * Turns a profile and the settings into what the core is given, in one of two forms: an overlay on
 * a profile that the core reads itself, or a complete configuration. `buildProfile` chooses the
 * form, collects the profile's content and passes it with the settings to `makeRealProfileTask`,
 * whose result is either the overlay or the whole. For custom profiles, `injectedProviders` adds
 * the definitions that groups and rules refer to. The digest covers whichever form was chosen, and
 * `CoreSetup` compares it to decide whether to send anything.
 */
import { toMd5 } from '../../common/encodings/to-md5.ts'
import { ua } from '../../common/machine/package-info.ts'
import type { JsonObject } from '../../common/records/json.ts'
import type { SetupBase } from '../../core/bridge/setup-params.ts'
import type { MakeRealProfileState } from '../../core/configuration/make-real-profile-state.ts'
import { makeRealProfileTask } from '../../core/configuration/make-real-profile-task.ts'
import { ruleSetsOfOverrides } from '../../core/configuration/overrides-references.ts'
import { defaultRules } from '../../core/configuration/rules.ts'
import { appProxiesPayload } from '../../core/custom/app-proxies-payload.ts'
import { lastMatchTarget, ruleSets } from '../../core/rules/rule.ts'
import { handleEvaluate } from '../../core/script/handle-evaluate.ts'
import { Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { corePath, definition } from '../../profiles/rule-sets/clash-provider.ts'
import { clashProvidersActionProvider } from '../../profiles/rule-sets/clash-providers-action.ts'
import { content } from '../../profiles/scripts/script.ts'
import type { Access } from '../../state/container/scope.ts'
import { coreControllerProvider } from '../../state/core.ts'
import { safeModeProvider } from '../../state/global-state.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { packageInfoProvider } from '../../state/machine/package-info.ts'
import type { SetupInputs } from './setup-inputs.ts'
import { effectivePatchConfigProvider } from './setup-patch.ts'
import type { SetupState } from './setup-state.ts'

/** A configuration for the core. */
export interface BuiltProfile {
  /** If set, the core reads the profile itself, and merges this overlay into it. Null for a complete configuration. */
  readonly base: SetupBase | null
  /** The complete configuration; empty if there is a `base`. */
  readonly yaml: Uint8Array
  /** A digest of the configuration, to detect changes. */
  readonly md5: string
}

type StateAccess = Pick<Access, 'read' | 'notifier'>

/** Builds the core's configuration from a profile and the settings. Without a profile, it is empty. */
export async function buildProfile(
  { state, patch, params, domainRoutes, chain }: SetupInputs,
  access: StateAccess,
): Promise<BuiltProfile> {
  const { read } = access
  const { profileId, profileType, overrides, proxyGroups, rules, addedRules, matchTarget } = state
  if (profileId === null) return emptyConfiguration
  const realPatchConfig = read(effectivePatchConfigProvider)
  const core = read(coreControllerProvider)
  const appPath = read(appPathProvider)
  const { files } = read(deviceProvider)

  const isCustom = profileType === 'custom'
  // A script with empty text is falsy, so from here on it counts as no script.
  const script = state.script && (await content(state.script, appPath, files))
  // These cases need the profile's full content here, which an overlay doesn't have. A chain
  // counts even if it isn't allowed, because its proxies must then be changed to reject.
  const isWhole = isCustom || script || chain.config || domainRoutes.size > 0
  const stored = isWhole ? null : await core.getProfileBase(profileId)
  // Stays null for a complete configuration. Otherwise the first name that isn't empty wins: a
  // profile without its own fallback target whose last match rule is "MATCH,Lines" gets "Lines",
  // and one without either gets "PROXY".
  const fallbackTarget =
    stored && (stored.base.fallbackTarget || lastMatchTarget(stored.base.matchRules) || 'PROXY')
  // A custom profile starts with proxies only, as its groups and rules are passed separately
  // below. The full profile is read only if there is no stored base.
  const profile = isCustom
    ? { proxies: appProxiesPayload(state.appProxies, state.proxyDialers, proxyGroups) }
    : (stored?.base.config ?? (await core.readConfig(profileId)))

  // Both forms take this path. With a stored base, the result is only the overlay, and
  // `fallbackTarget` is set.
  const { md5, yaml } = await makeRealProfileTask({
    profilesPath: appPath.profilesPath,
    profileId,
    rawConfig: script ? await handleEvaluate(script, profile) : profile,
    realPatchConfig,
    overrides,
    bypassPrivateRoute: patch.bypassPrivateRoute,
    keepEmptyDnsOverrides: !isCustom,
    appendSystemDns: patch.appendSystemDns,
    proxyGroups,
    rules,
    addedRules,
    defaultUA: ua(read(packageInfoProvider)),
    authentication: params.authentication,
    ...(await injectedProviders(state, access)),
    matchTarget,
    geoRouting: true,
    fallbackTarget,
    hasProfileGroups: stored !== null && stored.base.groupCount > 0,
    safeMode: read(safeModeProvider),
    socks5Chain: chain.config ?? Socks5ChainConfig.defaults,
    socks5ChainAllowed: chain.allowed,
    domainRoutes,
  })
  if (!stored) return { base: null, yaml, md5 }
  const overlay = new TextDecoder().decode(yaml)
  // `md5` covers only the overlay. The file's digest, the fallback target and the default rules
  // reach the core beside it, so a change in one of them must show here too. If the file's last
  // rule changes from "MATCH,Lines" to "MATCH,REJECT", the overlay stays the same and only these
  // parts differ.
  const digests = [md5, stored.base.digest, fallbackTarget, defaultRules.join('\n')]
  // `CoreSetup` writes the configuration file only if `base` is null, so the empty `yaml` doesn't
  // overwrite it.
  return {
    base: { path: stored.path, overlay, fallbackTarget, defaultRules },
    yaml: emptyConfiguration.yaml,
    md5: toMd5(digests.join('')),
  }
}

/** With an empty configuration, the core blocks all traffic. */
export const emptyConfiguration: BuiltProfile = { base: null, yaml: new Uint8Array(), md5: '' }

/**
 * The result is spread into the arguments of `makeRealProfileTask`, so its keys must be named as
 * there.
 */
type InjectedProviders = Pick<
  MakeRealProfileState,
  'injectedProxyProviders' | 'injectedRuleProviders'
>

/** The definitions of the other profiles and rule sets that a custom profile refers to. */
async function injectedProviders(
  { proxyGroups, rules, overrides, profileProviders, clashProviders }: SetupState,
  { read, notifier }: StateAccess,
): Promise<InjectedProviders> {
  const appPath = read(appPathProvider)
  const usedProfiles = new Set(proxyGroups.flatMap(({ use }) => use ?? []))
  // Overrides can refer to rule sets that no rule of the profile mentions.
  const usedRuleSets = new Set([...rules.flatMap(ruleSets), ...ruleSetsOfOverrides(overrides)])

  const injectedProxyProviders = new Map<string, JsonObject>()
  // Goes through the known profiles rather than the used names, so a name in `use` without a
  // profile adds nothing.
  for (const [name, id] of profileProviders) {
    if (!usedProfiles.has(name)) continue
    const options = Object.fromEntries(overrides.proxyProviders.get(name) ?? [])
    const path = appPath.getProfilePath(`${id}`)
    // The options come last, so an override with the same key replaces `type` or `path`.
    injectedProxyProviders.set(name, { type: 'file', path, ...options })
  }
  const used = clashProviders.filter(({ label }) => usedRuleSets.has(label))
  const actions = notifier(clashProvidersActionProvider)
  // Only the used rule sets are prepared, all at once. If one fails, the whole build fails. The
  // definitions below are made from what `prepare` returns, not from the entries in the state.
  const prepared = await Promise.all(used.map((provider) => actions.prepare(provider)))
  const injectedRuleProviders = new Map(
    prepared.map((provider) => [provider.label, definition(provider, corePath(provider, appPath))]),
  )
  return { injectedProxyProviders, injectedRuleProviders }
}
