/*
 * Supplies tests with the input for a configuration and with the finished result. stateOf
 * surrounds a given profile with a complete state, and builtFrom passes such a state to
 * makeRealProfile and parses the YAML that comes back, so that tests can compare values instead of
 * text.
 */
import { parse } from 'yaml'
import type { JsonObject } from '../../../common/records/json.ts'
import { PatchClashConfig } from '../../../settings/patch-clash-config.ts'
import { ProfileOverrides } from '../../../settings/profile-overrides.ts'
import { Socks5ChainConfig } from '../../socks5-chain-config.ts'
import { makeRealProfile } from '../make-real-profile.ts'
import type { OpenState } from '../own-settings.ts'

/**
 * The profile is left out because stateOf takes it as an argument of its own.
 */
export type Changes = Partial<Omit<OpenState, 'rawConfig'>>

/** The input for building a profile with default settings. */
export function stateOf(rawConfig: JsonObject, changes: Changes = {}): OpenState {
  // The changes are spread last, so each one replaces its default entirely; nested objects are not
  // merged.
  return {
    profilesPath: '/home/profiles',
    profileId: 7n,
    rawConfig,
    realPatchConfig: PatchClashConfig.defaults,
    overrides: ProfileOverrides.defaults,
    bypassPrivateRoute: true,
    keepEmptyDnsOverrides: true,
    appendSystemDns: false,
    proxyGroups: [],
    rules: [],
    addedRules: [],
    defaultUA: 'Torvane',
    authentication: [],
    injectedProxyProviders: new Map(),
    injectedRuleProviders: new Map(),
    matchTarget: null,
    geoRouting: true,
    fallbackTarget: null,
    hasProfileGroups: true,
    safeMode: false,
    socks5Chain: Socks5ChainConfig.defaults,
    socks5ChainAllowed: true,
    domainRoutes: new Map(),
    ...changes,
  }
}

/** Builds a configuration from a profile, and parses it. */
export function builtFrom(rawConfig: JsonObject, changes?: Changes) {
  const { yaml } = makeRealProfile(stateOf(rawConfig, changes))
  return parse(new TextDecoder().decode(yaml))
}
