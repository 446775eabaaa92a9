/*
 * Checks how the settings laid over a profile are put together: key by key for DNS and the
 * sniffer, but without the profile's own values for TUN. The tests share one profile and one set
 * of overrides, and vary the rest of the input through stateOf.
 */
import { expect, test } from 'vitest'
import { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { ProfileOverrides } from '../../settings/profile-overrides.ts'
import { ownSettings } from './own-settings.ts'
import { stateOf } from './testing/state-of.ts'

const profile = {
  ipv6: true,
  'unified-delay': false,
  dns: {
    listen: ':53',
    nameserver: ['1.1.1.1'],
    fallback: ['8.8.8.8'],
    'fallback-filter': { geoip: true, domain: ['+.test'] },
  },
  tun: { enable: true, 'route-exclude-address': ['0.0.0.0/0'] },
}

/**
 * Values whose keys are not chosen, here the nameserver and the TUN stack, must not show up in the
 * results. "fallback-filter.geoip" chooses a single key inside a nested object, so the profile's
 * "domain" beside it has to survive.
 */
const overrides = ProfileOverrides.fromJson({
  dns: { listen: '', fallback: [], 'fallback-filter': { geoip: false }, nameserver: ['9.9.9.9'] },
  'dns-override-keys': ['listen', 'fallback', 'fallback-filter.geoip'],
  sniffer: { enable: true },
  'sniffer-override-keys': ['enable'],
  tun: { stack: 'gvisor', mtu: 1500 },
  'tun-override-keys': ['mtu'],
})

test('only the chosen keys take the place of those of the profile', () => {
  const settings = ownSettings(stateOf(profile, { overrides, appendSystemDns: true }))
  expect(settings).toMatchObject({
    'unified-delay': true,
    dns: {
      listen: '',
      nameserver: ['1.1.1.1', 'system://'],
      fallback: [],
      'fallback-filter': { geoip: false, domain: ['+.test'] },
    },
    sniffer: { enable: true },
  })
  expect(settings).not.toHaveProperty('ipv6')
  // Neither the profile nor a chosen key gives "ntp" any content, and an empty section is left
  // out.
  expect(settings).not.toHaveProperty('ntp')
})

test('an empty override may leave what the profile says', () => {
  const settings = ownSettings(stateOf(profile, { overrides, keepEmptyDnsOverrides: false }))
  // The empty values are dropped before the chosen keys are applied, so the profile's own show
  // through.
  expect(settings.dns).toMatchObject({ listen: ':53', fallback: ['8.8.8.8'] })
})

test('TUN settings come from the app, not from the profile', () => {
  const realPatchConfig = PatchClashConfig.fromJson({ tun: { stack: 'system', mtu: 9000 } })
  const state = stateOf(profile, { overrides, realPatchConfig, bypassPrivateRoute: false })
  // The mtu of 1500 is a chosen override and beats the app's 9000, while the stack stays "system"
  // because its override is not chosen. The profile's "enable" and excluded addresses have no
  // effect.
  expect(ownSettings(state).tun).toEqual({
    enable: false,
    stack: 'system',
    mtu: 1500,
    'congestion-controller': 'cubic',
    'route-address': [],
  })
  const { tun } = ownSettings({ ...state, bypassPrivateRoute: true })
  expect(tun).toMatchObject({
    'route-exclude-address': expect.arrayContaining(['192.168.0.0/16', 'fe80::/10']),
  })
})
