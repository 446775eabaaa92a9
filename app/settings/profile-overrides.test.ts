/*
 * Checks how a profile's overrides are picked, merged and renamed: `chosenKeys` filters a section,
 * `overAppTun` uses it to lay the profile's TUN keys over the app's, and `renamedProxyProviders`
 * moves options to new names.
 */
import { expect, test } from 'vitest'
import {
  chosenKeys,
  overAppTun,
  ProfileOverrides,
  renamedProxyProviders,
} from './profile-overrides.ts'
import { Tun } from './tun.ts'

test('takes the chosen keys of a section', () => {
  const section = { listen: ':53', ipv6: null, 'fallback-filter': { geoip: true, domain: ['a'] } }
  const keys = new Set(['ipv6', 'fallback-filter.geoip', 'hosts'])
  // A chosen null is kept as a value, "hosts" adds nothing because the section lacks it, and the
  // unchosen nested "domain" is dropped.
  expect(chosenKeys(section, keys)).toEqual({ ipv6: null, 'fallback-filter': { geoip: true } })
})

test('lays the chosen TUN keys of a profile over those of the app', () => {
  const overrides = ProfileOverrides.fromJson({
    tun: { mtu: 1400, stack: 'system', device: 'own' },
    'tun-override-keys': ['mtu', 'device'],
  })
  const { tun, tunOverrideKeys } = overAppTun(
    overrides,
    { ...Tun.defaults, enable: true, stack: 'gvisor' },
    new Set(['stack', 'mtu']),
  )
  // The profile's stack "system" isn't among its chosen keys, so "gvisor" stays. Both sides chose
  // the MTU, and the profile's 1400 wins.
  expect(Tun.toJson(tun)).toMatchObject({ enable: true, stack: 'gvisor', mtu: 1400, device: 'own' })
  // The app's keys come first, and the shared "mtu" appears once.
  expect([...tunOverrideKeys]).toEqual(['stack', 'mtu', 'device'])
})

test('follows proxy providers to their new names', () => {
  const overrides = ProfileOverrides.fromJson({ 'proxy-providers': { a: { filter: 'x' }, b: {} } })
  const renamed = renamedProxyProviders(overrides, new Map([['a', 'c']]))
  // A provider without an entry in the map keeps its name, and the order stays the same.
  expect([...renamed.proxyProviders.keys()]).toEqual(['c', 'b'])
  expect(renamedProxyProviders(overrides, new Map())).toEqual(overrides)
})
