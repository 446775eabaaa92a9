/*
 * Checks how the rule sets that overrides refer to are collected and renamed. Both tests share one
 * set of overrides, in which some references sit under keys that are not chosen: collecting skips
 * those, while renaming changes them too.
 */
import { expect, test } from 'vitest'
import { ProfileOverrides } from '../../settings/profile-overrides.ts'
import { renamedRuleSetsOfOverrides, ruleSetsOfOverrides } from './overrides-references.ts'

const overrides = ProfileOverrides.fromJson({
  dns: {
    'nameserver-policy': { 'rule-set:ads, cn': '1.1.1.1', '+.ads': ['8.8.8.8'] },
    'proxy-server-nameserver-policy': { 'rule-set:lines': '1.1.1.1' },
    'fake-ip-filter': ['RULE-SET,games,real-ip', 'MATCH,fake-ip'],
    'fake-ip-filter-mode': 'rule',
  },
  'dns-override-keys': ['nameserver-policy', 'fake-ip-filter'],
  sniffer: { 'skip-domain': ['rule-set:ads', 'ads'], 'force-domain': ['rule-set:video'] },
  'sniffer-override-keys': ['force-domain'],
})

// "lines" is absent because proxy-server-nameserver-policy is not a chosen key. "ads" is found
// through nameserver-policy, not through skip-domain, which is not chosen either.
test('finds the rule sets that the chosen keys name', () => {
  expect([...ruleSetsOfOverrides(overrides)]).toEqual(['ads', 'cn', 'games', 'video'])
})

test('renames rule sets wherever they are named', () => {
  const names = new Map([
    ['ads', 'no ads'],
    ['games', 'play'],
  ])
  const renamed = renamedRuleSetsOfOverrides(overrides, names)
  expect([...(renamed.dns.nameserverPolicy?.keys() ?? [])]).toEqual([
    'rule-set:no ads, cn',
    '+.ads',
  ])
  expect(renamed.dns.fakeIpFilter).toEqual(['RULE-SET,play,real-ip', 'MATCH,fake-ip'])
  expect(renamed.sniffer.skipDomain).toEqual(['rule-set:no ads', 'ads'])
  // No reference is called "x", so the overrides must come back with equal content.
  expect(renamedRuleSetsOfOverrides(overrides, new Map([['x', 'y']]))).toEqual(overrides)
})
