/*
 * Checks that record kinds give back the same JSON text after a document was read into a typed
 * value and written again. `documents` pairs a kind with a sample, and one parameterised test
 * takes every pair through the same steps. The comparison is made on text, so the places of the
 * keys and the spelling of numbers and times count as much as the values. A sample therefore has
 * to be written exactly as its kind writes it: a key that the kind adds, drops, renames or moves
 * makes the test fail.
 */
import { expect, test } from 'vitest'
import { type Json, objectOf, parseJson, stringifyJson } from '../common/records/json.ts'
import type { Kind } from '../common/records/kind.ts'
import { SetupBase } from '../core/bridge/setup-params.ts'
import { SharedState } from '../core/bridge/shared-state.ts'
import { CustomProxy } from '../core/custom/custom-proxy.ts'
import { ProxyDialer } from '../core/custom/proxy-dialer.ts'
import { ProxyGroup } from '../core/custom/proxy-group.ts'
import { Delay } from '../core/groups/delay.ts'
import { Group } from '../core/groups/group.ts'
import { Package } from '../core/package.ts'
import { DnsQuery } from '../core/reports/dns-query.ts'
import { TrackerInfo } from '../core/reports/tracker-info.ts'
import { Traffic } from '../core/reports/traffic.ts'
import { Rule } from '../core/rules/rule.ts'
import { Socks5ChainConfig } from '../core/socks5-chain-config.ts'
import { ProfileOverrides } from '../settings/profile-overrides.ts'
import { AccessControlProps } from '../settings/vpn-props.ts'
import { IconSet } from './icon-sets/icon-set.ts'
import { MitmModule } from './mitm/mitm-module.ts'
import { Profile } from './profile.ts'
import { ClashProvider } from './rule-sets/clash-provider.ts'
import { DisabledRule } from './rules/disabled-rule.ts'
import { Script } from './scripts/script.ts'

/**
 * Larger than 2 ** 53, so a JavaScript number cannot hold it exactly. Numbers of this size are 32
 * apart, and this one would become 274877906944004096. An id that passes through `number` anywhere
 * on its way therefore comes out changed, and the texts differ.
 */
const id = 274877906944004097n
/**
 * Differs from `id`, so that two exchanged ids are noticed, for example `profileId` and `ruleId`
 * in a `DisabledRule`. As a JavaScript number it would be rounded to the same value as `id`.
 */
const nextId = id + 1n
/**
 * Has no time zone and ends in a zero on purpose of the comparison: a kind that wrote a `Z` or an
 * offset, or shortened `.120` to `.12`, would give another text.
 */
const time = '2024-05-01T13:45:09.120'

/** Names that look like numbers must not change places. */
const byNumber = (ten: Json, two: Json) =>
  objectOf([
    ['10', ten],
    ['2', two],
  ])

/**
 * The key of an entry is just the name of its test, so a kind can occur twice. `SharedState` does:
 * one sample has all its parts, the other has `vpnOptions` as null and no `setupParams` at all, so
 * a null has to stay written and an absent key has to stay absent. Maps use `byNumber` because a
 * plain object would list the key '2' before '10'. The parts made with `toJson` follow their kinds
 * by themselves when a field is added, while the literal samples have to be extended by hand. The
 * kinds hold different types, hence `any`.
 */
const documents: Record<string, [Kind<any>, Json]> = {
  Group: [
    Group,
    {
      type: 'url-test',
      all: [{ name: 'Tokyo', type: 'Vless', now: null, 'provider-name': 'Line' }],
      now: 'Tokyo',
      hidden: false,
      testUrl: 'https://test.example.com',
      icon: 'https://icons.example.com/jp.png',
      name: 'Auto',
    },
  ],
  TrackerInfo: [
    TrackerInfo,
    {
      id: 'c1',
      upload: 1,
      download: 2,
      start: time,
      metadata: {
        uid: 10_001,
        network: 'tcp',
        sourceIP: '10.0.0.2',
        sourcePort: '40000',
        destinationIP: '192.0.2.1',
        destinationPort: '443',
        host: 'example.com',
        dnsMode: 'fake-ip',
        process: 'browser',
        processPath: '/bin/browser',
        remoteDestination: '192.0.2.9',
        sourceGeoIP: ['LAN'],
        destinationGeoIP: ['JP', 'ASIA'],
        destinationIPASN: '64500',
        sourceIPASN: '64501',
        specialRules: 'r',
        specialProxy: 'p',
        mitm: true,
        mitmRefused: true,
      },
      chains: ['Tokyo', 'Auto'],
      rule: 'DomainSuffix',
      rulePayload: 'example.com',
      downloadSpeed: 3,
      uploadSpeed: null,
    },
  ],
  Delay: [Delay, { name: 'Tokyo', url: 'https://test.example.com', value: -1 }],
  DnsQuery: [
    DnsQuery,
    {
      domain: 'example.com',
      type: 'AAAA',
      initiator: 'rule',
      upstream: 'https://dns.example.com',
      cached: true,
      answers: ['2001:db8::1'],
      rcode: 'NOERROR',
      error: 'none',
      delay: 12,
      time,
    },
  ],
  Traffic: [Traffic, { up: 1.5, down: 2 }],
  Package: [
    Package,
    {
      packageName: 'com.example.app',
      label: 'App',
      system: true,
      internet: false,
      lastUpdateTime: 1_714_571_109_120,
    },
  ],
  Rule: [
    Rule,
    {
      id,
      profileId: nextId,
      ruleAction: 'SRC_IP_CIDR',
      content: '10.0.0.0/8',
      ruleTarget: 'DIRECT',
      ruleProvider: 'ads',
      subRule: 'games',
      noResolve: true,
      src: true,
      order: 'a0',
    },
  ],
  ProxyGroup: [
    ProxyGroup,
    {
      profileId: nextId,
      id,
      name: 'Auto',
      type: 'load-balance',
      proxies: ['Tokyo'],
      use: ['Line'],
      'use-position': byNumber(1, 0),
      interval: 300,
      lazy: true,
      'disable-udp': false,
      url: 'https://test.example.com',
      timeout: 5000,
      'max-failed-times': 5,
      filter: 'JP',
      'exclude-filter': 'slow',
      'exclude-type': 'ss',
      'expected-status': '204',
      tolerance: 50,
      strategy: 'consistent-hashing',
      'hash-key': 'k',
      'default-selected': 'Tokyo',
      'empty-fallback': 'DIRECT',
      'include-all-proxies': false,
      'include-all-providers': true,
      hidden: false,
      icon: 'i',
      order: 'a1',
      memberLayout: ['Tokyo', 'Line'],
    },
  ],
  CustomProxy: [
    CustomProxy,
    {
      id,
      definition: { name: 'Mine', port: 443, 'ws-opts': { headers: {} } },
      order: 'a2',
      emptyOptions: ['wsPath', 'password'],
    },
  ],
  ProxyDialer: [ProxyDialer, { profileId: id, proxyId: nextId, target: 'Auto' }],
  Socks5ChainConfig: [
    Socks5ChainConfig,
    { enabled: true, host: 'proxy.example.com', port: 1081, username: 'me', password: 'secret' },
  ],
  SharedState: [
    SharedState,
    {
      setupParams: {
        'selected-map': byNumber('Tokyo', 'Osaka'),
        options: {
          'test-url': 'https://test.example.com',
          'skip-cert-verify': true,
          'delay-test-timeout': 5000,
          'mitm-capture': true,
        },
      },
      vpnOptions: {
        enable: true,
        port: 7890,
        ipv6: true,
        dnsHijacking: true,
        accessControlProps: AccessControlProps.toJson(AccessControlProps.defaults),
        allowBypass: true,
        systemProxy: true,
        bypassDomain: ['localhost'],
        stack: 'gvisor',
        routeAddress: ['0.0.0.0/0'],
        mtu: 1500,
        congestionController: 'bbr',
      },
      stopTip: 'a',
      startTip: 'b',
      localNetworkTip: 'c',
      currentProfileName: 'Home',
      stopText: 'd',
      onlyStatisticsProxy: true,
      showStopAction: false,
    },
  ],
  'SharedState without options': [
    SharedState,
    {
      vpnOptions: null,
      stopTip: '',
      startTip: '',
      localNetworkTip: '',
      currentProfileName: '',
      stopText: '',
      onlyStatisticsProxy: false,
      showStopAction: true,
    },
  ],
  SetupBase: [
    SetupBase,
    {
      path: '/home/profiles/7.yaml',
      overlay: 'mode: rule',
      'fallback-target': 'PROXY',
      'default-rules': ['GEOIP,CN,DIRECT'],
    },
  ],
  Script: [
    Script,
    { id, label: 'Mine', lastUpdateTime: time, url: 'https://example.com/a.js', order: 1 },
  ],
  ClashProvider: [
    ClashProvider,
    {
      id,
      label: 'ads',
      url: 'https://example.com/ads',
      behavior: 'ipcidr',
      format: 'text',
      order: 2,
    },
  ],
  IconSet: [
    IconSet,
    {
      id,
      name: 'Flags',
      url: 'https://icons.example.com',
      icons: [{ name: 'Japan', url: 'https://icons.example.com/jp.png' }],
      lastUpdateTime: time,
      order: 3,
    },
  ],
  MitmModule: [
    MitmModule,
    {
      id,
      name: 'Module',
      description: 'What it does',
      url: 'https://example.com/module',
      enabled: false,
      order: 4,
      arguments: byNumber('a', 'b'),
      resources: { file: 'content' },
      system: 's',
      scripts: 5,
      lastUpdateTime: time,
    },
  ],
  DisabledRule: [DisabledRule, { profileId: id, ruleId: nextId }],
  Profile: [
    Profile,
    {
      id,
      type: 'url',
      label: 'Home',
      currentGroupName: 'Auto',
      url: 'https://sub.example.com/token',
      ageSecretKey: 'AGE-SECRET-KEY-1',
      lastUpdateDate: time,
      autoUpdateDuration: 86_400_000_001,
      subscriptionInfo: { upload: 1, download: 2, total: 3, expire: 4 },
      autoUpdate: false,
      selectedMap: byNumber('Tokyo', 'Osaka'),
      unfoldSet: ['Main', 'Auto'],
      extendType: 'script',
      scriptId: nextId,
      matchTarget: 'Auto',
      order: 5,
      overrides: ProfileOverrides.toJson({
        ...ProfileOverrides.defaults,
        dnsOverrideKeys: new Set(['ipv6']),
      }),
    },
  ],
}

// `Object.entries` gives a name with its pair. The name fills the `%s` in the title and is not
// needed in the body, and the pair is taken apart in the parameters.
test.each(Object.entries(documents))('a %s reads what it wrote', (_, [kind, json]) => {
  // Starting from text sends the bigint ids through `parseJson` too, so the parser has to keep all
  // their digits. The expected text comes from the same `stringifyJson` as the result, so spacing
  // cannot cause a difference.
  const text = stringifyJson(json)
  // Runs from the inside out: text to JSON, JSON to the typed value, and both steps back. Text is
  // compared because `toEqual` on objects would overlook a changed order of keys and properties
  // that are undefined.
  expect(stringifyJson(kind.toJson(kind.fromJson(parseJson(text))))).toBe(text)
})
