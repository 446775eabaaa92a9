/*
 * Checks how the settings document is read, upgraded, repaired and written. Most tests pass JSON
 * to Config.fromJson and compare the fields of interest, since a missing field just takes its
 * default. Several also collect warnings, because old names must be upgraded silently while
 * damaged values must be reported. The password mask has to be ready before the first document is
 * read.
 */
import { beforeAll, expect, test } from 'vitest'
import { watchWarnings } from '../common/log/testing/watch-warnings.ts'
import { preparePasswords } from '../common/machine/stored-password.ts'
import { type JsonObject, parseJson, stringifyJson } from '../common/records/json.ts'
import { Config, realFromJson } from './config.ts'

// upgradeConfig calls requirePasswordMask for each document, so the mask is set once for all the
// tests here.
beforeAll(() => preparePasswords({ passwordMask: async () => new Uint8Array(16) }))

// Only undefined or null counts as a new app. An empty object is a stored document, so it goes
// through Config.fromJson and gets no hot keys and the longer dashboard.
test('a new app has other defaults than an empty document', () => {
  const warnings = watchWarnings()
  const fresh = realFromJson(undefined)
  const empty = realFromJson({})
  // Each key is 7 << 16, or 458752, plus the key's own code: for 'view', 458752 + 0x19 = 458777.
  expect(fresh.hotKeyActions.map(({ action, key }) => [action, key])).toEqual([
    ['view', 458777],
    ['start', 458774],
    ['mode', 458768],
    ['proxy', 458771],
    ['delayTest', 458759],
  ])
  expect(fresh.appSettingProps.dashboardWidgets).toHaveLength(5)
  expect(empty.appSettingProps.dashboardWidgets).toHaveLength(10)
  const { dashboardWidgets } = empty.appSettingProps
  // With the dashboard and the hot keys evened out, the comparison proves that nothing else
  // differs.
  const appSettingProps = { ...fresh.appSettingProps, dashboardWidgets }
  expect(empty).toEqual({ ...fresh, hotKeyActions: [], appSettingProps })
  expect(fresh.themeProps.primaryColor).toBe(0xfff47735)
  expect(warnings).toEqual([])
})

// The profile id is above 2 ** 53, so it survives only if both parseJson and stringifyJson keep
// big integers exact.
test('reads what it wrote, to the last digit and with what it does not know', () => {
  const settings: Config = {
    ...realFromJson(undefined),
    currentProfileId: 395083417802248193n,
    davProps: { uri: 'https://dav.test', user: 'me', password: 'geheim', fileName: 'a.zip' },
    patchClashConfig: Config.fromJson({
      patchClashConfig: {
        'socks-port': 7891,
        tun: { 'auto-route': true },
        sniffer: { enable: true },
      },
    }).patchClashConfig,
  }
  const text = stringifyJson(Config.toJson(settings))
  // The password must not stand in the text as it is, yet the next check needs it back unchanged.
  expect(text).not.toContain('geheim')
  expect(Config.strictFromJson(parseJson(text))).toEqual(settings)
  // Lists compare in order, so this fixes the order of the sections too. The field windowProps is
  // stored as 'windowGeometry'.
  expect(Object.keys(parseJson(text) as JsonObject)).toEqual([
    'currentProfileId',
    'hotKeyActions',
    'appSettingProps',
    'davProps',
    'networkProps',
    'vpnProps',
    'themeProps',
    'proxiesStyleProps',
    'windowGeometry',
    'patchClashConfig',
    'excludeSSIDs',
  ])
  expect(parseJson(text)).toMatchObject({
    patchClashConfig: {
      'socks-port': 7891,
      tun: { 'auto-route': true },
      sniffer: { enable: true },
    },
  })
})

test('reads the documents of older versions', () => {
  const warnings = watchWarnings()
  const settings = Config.fromJson({
    overrideDns: true,
    networkProps: { routeMode: 'bypassPrivate' },
    appSettingProps: {
      testUrl: 'http://own.test',
      customUserAgent: ' Own/1 ',
      showLabel: false,
      isAnimateToPage: true,
    },
    patchClashConfig: { tun: { 'route-address': ['1.0.0.0/8'] }, dns: { nameserver: ['1.1.1.1'] } },
    themeProps: { schemeVariant: 'tonalSpot', liquidGlass: true },
    proxiesStyleProps: { iconStyle: 'icon', cardType: 3 },
  })
  expect(settings).toMatchObject({
    networkProps: { bypassPrivateRoute: true },
    appSettingProps: {
      userAgents: [expect.anything(), expect.anything(), 'Own/1'],
      sidebarExpanded: false,
      tabAnimation: 'slide',
    },
    patchClashConfig: { testUrl: 'http://own.test', tun: { routeAddress: [] } },
    themeProps: { primaryColor: null, colorStyle: 'soft', liquidGlass: 'standard' },
    proxiesStyleProps: { iconStyle: 'plain', cardType: 'standard' },
  })
  // The document names no override keys, so they come from upgradeCoreSettings and then pass the
  // filter of appDnsKeys. Spreading the set makes their order count.
  expect([...settings.patchClashConfig.dnsOverrideKeys]).toEqual([
    'listen',
    'ipv6',
    'prefer-h3',
    'enhanced-mode',
    'fake-ip-filter',
    'default-nameserver',
    'nameserver',
    'fallback',
    'proxy-server-nameserver',
  ])
  expect(warnings).toEqual([])
})

/**
 * 'enable' isn't in appDnsKeys, so it stays only where withDnsOverride leaves the list alone.
 */
const newDns = { dns: {}, 'dns-override-keys': ['listen', 'enable'] }

// Each row has a title, a stored document and the part of the settings that must result. A present
// new field wins over the old one, as 'b' does over 'a'. For overrideDns only true counts as on,
// so 'yes' clears the keys.
test.each<[string, JsonObject, object]>([
  [
    'other route modes keep the tunnel',
    {
      networkProps: { routeMode: 'all' },
      patchClashConfig: { tun: { 'route-address': ['::/0'] } },
    },
    {
      networkProps: { bypassPrivateRoute: false },
      patchClashConfig: { tun: { routeAddress: ['::/0'] } },
    },
  ],
  [
    'a present flag counts, not the mode',
    { networkProps: { routeMode: 'all', bypassPrivateRoute: true } },
    { networkProps: { bypassPrivateRoute: true } },
  ],
  [
    'a present test address counts',
    { appSettingProps: { testUrl: 'a' }, patchClashConfig: { 'test-url': 'b' } },
    { patchClashConfig: { testUrl: 'b' } },
  ],
  [
    'a switched-off override clears the keys',
    { overrideDns: 'yes', patchClashConfig: newDns },
    { patchClashConfig: { dnsOverrideKeys: new Set() } },
  ],
  [
    'without the old switch they stay',
    { patchClashConfig: newDns },
    { patchClashConfig: { dnsOverrideKeys: new Set(['listen', 'enable']) } },
  ],
  [
    'a present style counts, null too',
    { themeProps: { colorStyle: null, schemeVariant: 'neutral' } },
    { themeProps: { colorStyle: 'vivid' } },
  ],
])('upgrades with care: %s', (_, json, settings) => {
  expect(Config.fromJson(json)).toMatchObject(settings)
})

test('loses only what is damaged, and names it in one line', () => {
  const warnings = watchWarnings()
  const settings = Config.fromJson({
    currentProfileId: '12',
    hotKeyActions: [{ action: 'view' }, { action: 'dance' }],
    vpnProps: { ipv6: true, accessControlProps: { mode: 'some', acceptList: ['a.b'] } },
    davProps: { uri: 'https://dav.test' },
    patchClashConfig: { mode: 'global', 'mixed-port': 'secret' },
    excludeSSIDs: ['Home', 5],
  })
  // A bad list entry is dropped alone, and a bad field falls back alone, as the port does to 7890.
  // davProps is lost whole, because its user is missing and has no default.
  expect(settings).toMatchObject({
    currentProfileId: null,
    hotKeyActions: [{ action: 'view', key: null, modifiers: new Set() }],
    vpnProps: { ipv6: true, accessControlProps: { mode: 'rejectSelected', acceptList: ['a.b'] } },
    davProps: null,
    patchClashConfig: { mode: 'global', mixedPort: 7890 },
    excludeSSIDs: ['Home'],
  })
  // One warning lists all six paths by their stored names, such as 'mixed-port', but gives the
  // reason for the first only. The damaged values themselves aren't quoted.
  expect(warnings).toEqual([
    'Discarded damaged config values currentProfileId, hotKeyActions[1], vpnProps.accessControlProps.mode, davProps, patchClashConfig.mixed-port, excludeSSIDs[1]: UnreadableError: currentProfileId: expected a number',
  ])
})

test('absorbs damage of the theme and of the app’s behaviour where it is', () => {
  const warnings = watchWarnings()
  const settings = Config.fromJson({
    appSettingProps: {
      requestFeed: 'none',
      delayTestTimeout: 5000.9,
      filters: [{ label: 'a' }, { label: 'b', regex: 'b' }],
    },
    themeProps: { themeMode: 5, primaryColor: 4294211381 },
  })
  // The timeout of 5000.9 is cut to 5000 and doesn't count as damage, so the warnings leave it
  // out.
  expect(settings).toMatchObject({
    appSettingProps: { requestFeed: 'live', delayTestTimeout: 5000, filters: [{ label: 'b' }] },
    themeProps: { themeMode: 'system', primaryColor: 4294211381 },
  })
  // App settings and theme repair themselves and warn under their own names, so no warning for the
  // whole config follows.
  expect(warnings).toEqual([
    expect.stringContaining('damaged app settings values requestFeed, filters[0]:'),
    expect.stringContaining('damaged theme settings values themeMode:'),
  ])
})
