/*
 * Three profiles of different kinds go into a test database along with rules, groups, proxies, a
 * script and a rule set, and readSetupState is then called for each of them. Every expectation
 * starts from emptySetupState and adds only what that kind of profile should fill. As toEqual
 * compares the whole state, a field that leaks from one kind into another fails the test just as a
 * missing one does.
 */
import { expect, test } from 'vitest'
import { CustomProxy } from '../../core/custom/custom-proxy.ts'
import { ProxyGroup } from '../../core/custom/proxy-group.ts'
import { parseRule } from '../../core/rules/rule.ts'
import {
  customProxiesTable,
  proxyDialersTable,
} from '../../profiles/custom/custom-proxies-table.ts'
import { proxyGroupsTable } from '../../profiles/custom/proxy-groups-table.ts'
import { normalProfile, type Profile } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { profilesTable } from '../../profiles/profiles-table.ts'
import { ClashProvider } from '../../profiles/rule-sets/clash-provider.ts'
import { clashProvidersTable } from '../../profiles/rule-sets/clash-providers-table.ts'
import { disabledRulesTable, rulesTable } from '../../profiles/rules/rules-table.ts'
import type { Script } from '../../profiles/scripts/script.ts'
import { scriptsTable } from '../../profiles/scripts/scripts-table.ts'
import { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { ProfileOverrides } from '../../settings/profile-overrides.ts'
import { override } from '../../state/container/container.ts'
import { databaseProvider } from '../../state/machine/database.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { emptySetupState, readSetupState } from './setup-state.ts'

/**
 * The label is the id as text, which is why profileProviders is expected to have the keys '2' and
 * '3'.
 */
const profile = (id: bigint, fields: Partial<Profile>): Profile => ({
  ...normalProfile({}),
  id,
  label: `${id}`,
  ...fields,
})
/**
 * A null profileId makes a rule that belongs to no single profile.
 */
const rule = (id: bigint, profileId: bigint | null) => ({
  ...parseRule(`DOMAIN,${id}.example,DIRECT`, id),
  profileId,
  order: 'a0',
})

/**
 * 'use-hosts' is here to be dropped: only 'ipv6' is expected to survive the filter by appDnsKeys.
 */
const settings: PatchClashConfig = {
  ...PatchClashConfig.defaults,
  dnsOverrideKeys: new Set(['ipv6', 'use-hosts']),
  tun: { ...PatchClashConfig.defaults.tun, stack: 'system', mtu: 1400 },
  tunOverrideKeys: new Set(['stack']),
}
/**
 * Marks only mtu as its own, while the app marks only stack. The merge therefore keeps the app's
 * stack 'system', takes 1500 over the app's 1400, and lists both keys.
 */
const custom = profile(1n, {
  type: 'custom',
  overrides: {
    ...ProfileOverrides.defaults,
    tun: { ...PatchClashConfig.defaults.tun, mtu: 1500 },
    tunOverrideKeys: new Set(['mtu']),
  },
})
const extended = profile(2n, { matchTarget: 'Auto', lastUpdateDate: new Date(5000) })
const scripted = profile(3n, { extendType: 'script', scriptId: 30n })
const group: ProxyGroup = {
  ...ProxyGroup.defaults,
  id: 11n,
  profileId: 1n,
  name: 'Auto',
  type: 'URLTest',
}
const proxy: CustomProxy = {
  ...CustomProxy.defaults,
  id: 12n,
  definition: new Map([['name', 'Mine']]),
}
const script: Script = {
  id: 30n,
  label: 'Mine',
  lastUpdateTime: new Date(0),
  url: null,
  order: null,
}
const provider: ClashProvider = { ...ClashProvider.defaults, id: 40n, label: 'ads', url: '' }

test('reads the parts that each type of profile needs', async () => {
  const state = await testContainer([override(patchClashConfigProvider, settings)])
  const database = state.read(databaseProvider)
  await profilesTable.put(database, [custom, extended, scripted])
  await rulesTable.put(database, [rule(20n, 1n), rule(21n, 2n), rule(22n, null), rule(23n, null)])
  // Rules 22 and 23 both belong to no profile, but 23 is disabled for profile 2, so only 22 joins
  // rule 21 there.
  await disabledRulesTable.put(database, [{ profileId: 2n, ruleId: 23n }])
  await proxyGroupsTable.put(database, [group])
  await customProxiesTable.put(database, [proxy])
  await proxyDialersTable.put(database, [{ profileId: 1n, proxyId: 12n, target: 'Auto' }])
  await scriptsTable.put(database, [script])
  await clashProvidersTable.put(database, [provider])
  state.read(profilesProvider)
  // readSetupState returns the empty state for a profile that it can't find, so the stored
  // profiles must have arrived before the first call.
  await expect.poll(() => state.read(profilesProvider)).toHaveLength(3)

  const ofApp = {
    ...ProfileOverrides.defaults,
    dnsOverrideKeys: new Set(['ipv6']),
    tun: settings.tun,
    tunOverrideKeys: settings.tunOverrideKeys,
  }
  expect(await readSetupState(1n, state.read)).toEqual({
    ...emptySetupState,
    profileId: 1n,
    profileType: 'custom',
    overrides: {
      ...custom.overrides,
      tun: { ...settings.tun, mtu: 1500 },
      tunOverrideKeys: new Set(['stack', 'mtu']),
    },
    rules: [rule(20n, 1n)],
    proxyGroups: [group],
    clashProviders: [provider],
    profileProviders: new Map([
      ['2', 2n],
      ['3', 3n],
    ]),
    appProxies: [proxy],
    proxyDialers: new Map([[12n, 'Auto']]),
  })
  expect(await readSetupState(2n, state.read)).toEqual({
    ...emptySetupState,
    profileId: 2n,
    profileLastUpdateDate: 5000,
    overrides: ofApp,
    addedRules: [rule(21n, 2n), rule(22n, null)],
    matchTarget: 'Auto',
  })
  // Rule 22 would suit this profile too, but with a script the added rules aren't queried and
  // matchTarget stays null.
  expect(await readSetupState(3n, state.read)).toEqual({
    ...emptySetupState,
    profileId: 3n,
    extendType: 'script',
    overrides: ofApp,
    script,
  })
  // An unknown id gives the plain empty state, with a null profileId and not 9n.
  expect(await readSetupState(9n, state.read)).toEqual(emptySetupState)
})
