/*
 * Builds configurations from profiles, loads them into a core and checks which way each host
 * takes. `waysOf` requests a fixed set of hosts and reads their proxy chains from the core's log,
 * so no outside server is needed. The cases state only how they differ from `plainWays`. The last
 * tests look at the built configuration itself: what it takes from the app instead of the profile,
 * and that an invalid proxy stops the build.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { CoreEvent } from '../../../device/core-protocol.ts'
import { createCore } from '../../../host/core/core.ts'
import { fetchThrough, freePort } from '../../../host/core/testing/test-core.ts'
import { temporaryFolder } from '../../../host/testing/test-device.ts'
import type { Json, JsonObject } from '../../common/records/json.ts'
import { PatchClashConfig } from '../../settings/patch-clash-config.ts'
import { ProxyGroup } from '../custom/proxy-group.ts'
import { parseRule } from '../rules/rule.ts'
import { handleEvaluate } from '../script/handle-evaluate.ts'
import { makeRealProfile } from './make-real-profile.ts'
import type { RawProfile } from './raw-profile.ts'
import { defaultRules } from './rules.ts'
import { builtFrom, type Changes, stateOf } from './testing/state-of.ts'

// No server listens there. The core's log names the proxies through which it has tried to connect.
vi.mock('node:dns/promises', () => ({
  lookup: () => Promise.resolve([{ address: '127.0.0.1', family: 4 }]),
}))

const line = (name: string) => ({ name, type: 'vless', server: `${name}.test`, port: 443 })
const rules = [
  'DOMAIN-SUFFIX,video.test,Video',
  'DOMAIN,ads.test,REJECT',
  'DOMAIN-KEYWORD,near,Near',
  'IP-CIDR,127.0.0.0/8,DIRECT,no-resolve',
  'MATCH,Lines',
]
/**
 * Nothing is selected, so a group uses its first member: DIRECT for Near and Tokyo for Lines. The
 * filter leaves only Osaka in Video.
 */
const plain: JsonObject = {
  proxies: [line('Tokyo'), line('Osaka'), { name: 'Home', type: 'direct' }],
  'proxy-groups': [
    { name: 'Near', type: 'select', proxies: ['DIRECT', 'Home'] },
    { name: 'Lines', type: 'select', proxies: ['Tokyo', 'Osaka'] },
    { name: 'Video', type: 'select', 'include-all': true, filter: 'Osaka' },
  ],
  rules,
}

/** Ten hosts, with the proxy chain that each has in the unchanged profile. */
const plainWays = {
  'www.video.test': 'Osaka ← Video',
  'ads.test': 'REJECT',
  'near.test': 'DIRECT ← Near',
  '127.0.0.1': 'DIRECT',
  'printer.local': 'Tokyo ← Lines',
  'shop.test': 'Tokyo ← Lines',
  'www.shop.test': 'Tokyo ← Lines',
  'a.www.shop.test': 'Tokyo ← Lines',
  'bank.test': 'Tokyo ← Lines',
  'other.test': 'Tokyo ← Lines',
}
const hosts = Object.keys(plainWays)
/**
 * Gives all hosts the same way. Exceptions must be spread after it, since later keys win.
 */
const everywhere = (way: string) => Object.fromEntries(hosts.map((host) => [host, way]))

/** Builds the profile, loads it into a core, and requests each host. Returns the proxy chains. */
async function waysOf(profile: RawProfile, changes: Changes = {}) {
  const home = temporaryFolder()
  const events: CoreEvent[] = []
  const core = createCore(home, (event) => events.push(event))
  const port = await freePort()
  const realPatchConfig = { ...PatchClashConfig.defaults, mixedPort: port }
  const profilesPath = `${home}/profiles`
  const state = stateOf({}, { profilesPath, realPatchConfig, ...changes })
  // Puts the profile in place of the empty one, so that the result of a script can be passed on as
  // it is.
  const { yaml } = makeRealProfile({ ...state, rawConfig: profile })
  // Without a fallback target, the result is the whole configuration, which the core reads from
  // "config.yaml". Otherwise it is only an overlay for the stored profile, which the core reads
  // itself.
  if (state.fallbackTarget === null) {
    writeFileSync(`${home}/config.yaml`, yaml)
    await core['config.setup']({})
  } else {
    mkdirSync(state.profilesPath)
    const path = `${state.profilesPath}/7.yaml`
    // JSON is also valid YAML, so the core can read it from this file.
    writeFileSync(path, JSON.stringify(profile))
    const { fallbackTarget } = state
    const overlay = new TextDecoder().decode(yaml)
    const base = { path, overlay, 'fallback-target': fallbackTarget }
    await core['config.setup']({ base: { ...base, 'default-rules': [...defaultRules] } })
  }
  // The log must run before the first request, because the ways are read from its events.
  await core['log.start']()
  await core['listener.start']()
  onTestFinished(() => core['listener.stop']())
  // The answers don't matter, as no server is behind the proxies; only the logged attempts count.
  await Promise.all(
    hosts.map((host) => fetchThrough({ protocol: 'connect', port }, `http://${host}:443/`)),
  )
  const ways = new Map(
    events.flatMap((event) => {
      const text = event.type === 'log' ? event.data.Payload : ''
      // A text that begins "shop.test:443 through Tokyo ← Lines: " gives the host "shop.test" and
      // the way "Tokyo ← Lines". A host that is never logged is missing from the result, which
      // fails the comparison.
      const [, host, way] = /^(.+):443 through (.+?): /.exec(text) ?? []
      return host && way ? [[host, way]] : []
    }),
  )
  return Object.fromEntries(ways)
}

const asBase = { fallbackTarget: 'Lines' }
const withoutGroups = { proxies: plain.proxies as Json }
/**
 * The default rules, which apply when a profile has none, keep these two hosts off the lines.
 */
const near = { 'printer.local': 'DIRECT', '127.0.0.1': 'DIRECT' }
const routes = new Map([
  ['*.www.shop.test', 'proxy'],
  ['shop.test', 'direct'],
] as const)
/**
 * None of these additions may have an effect. If `mode` were kept, for example, every host would
 * go to DIRECT, and with `mixed-port` the core would listen on another port than the requests use.
 */
const hostile = {
  ...plain,
  'mixed-port': 1,
  'allow-lan': true,
  mode: 'direct',
  authentication: ['me:too'],
  'external-controller': '0.0.0.0:9090',
  'external-ui': '/',
  'socks-port': 1080,
  mitm: { enable: true },
  listeners: [{ name: 'door', type: 'mixed', port: 8080 }],
  'proxy-providers': { lines: { type: 'file', path: '/etc/passwd' } },
  'rule-providers': {
    ads: { type: 'http', behavior: 'domain', url: 'http://ads.test', path: '../../../config.yaml' },
  },
}

test.each<[string, JsonObject, Changes, object]>([
  ['a plain profile', plain, {}, {}],
  ['one that the core reads itself', plain, asBase, {}],
  ['one with a rule behind the last', { ...plain, rules: [...rules, 'MATCH,DIRECT'] }, {}, {}],
  ['one without groups', withoutGroups, {}, { ...everywhere('Tokyo ← PROXY'), ...near }],
  [
    'one without groups that the core reads itself',
    withoutGroups,
    { fallbackTarget: 'PROXY' },
    { ...everywhere('Tokyo ← PROXY'), ...near },
  ],
  [
    'added rules',
    plain,
    { ...asBase, addedRules: [parseRule('DOMAIN,bank.test,Near')], matchTarget: 'Video' },
    {
      'bank.test': 'DIRECT ← Near',
      ...Object.fromEntries(
        ['printer.local', 'shop.test', 'www.shop.test', 'a.www.shop.test', 'other.test'].map(
          (host) => [host, 'Osaka ← Video'],
        ),
      ),
    },
  ],
  [
    'domains with a way of their own',
    plain,
    { domainRoutes: routes },
    { 'shop.test': 'DIRECT', 'www.shop.test': 'DIRECT' },
  ],
  ['a hostile profile', hostile, {}, {}],
  ['a hostile profile that the core reads itself', hostile, asBase, {}],
  [
    'a custom profile',
    withoutGroups,
    {
      proxyGroups: [
        ProxyGroup.fromJson({ name: 'Mine', type: 'select', proxies: ['Osaka'], memberLayout: [] }),
      ],
      rules: [parseRule('RULE-SET,shops,DIRECT'), parseRule('DOMAIN,ads.test,REJECT')],
      injectedRuleProviders: new Map([
        ['shops', { type: 'inline', behavior: 'domain', payload: ['+.shop.test'] }],
      ]),
    },
    {
      ...everywhere('Osaka ← Mine'),
      'ads.test': 'REJECT',
      'shop.test': 'DIRECT',
      'www.shop.test': 'DIRECT',
      'a.www.shop.test': 'DIRECT',
    },
  ],
])('%s routes each host correctly', async (_, profile, changes, otherWays) => {
  expect(await waysOf(profile, changes)).toEqual({ ...plainWays, ...otherWays })
})

test('the rules of a script come first', async () => {
  // The new rule must precede the others, or bank.test would go to Lines as before.
  const script = 'const main = (p) => ({ ...p, rules: ["DOMAIN,bank.test,Near", ...p.rules] })'
  const ways = await waysOf(await handleEvaluate(script, plain))
  expect(ways).toEqual({ ...plainWays, 'bank.test': 'DIRECT ← Near' })
})

test('settings of the core itself are removed from a hostile profile', () => {
  // Provider paths are moved below the profile's own folder: an absolute path continues there, and
  // leading parent steps are dropped.
  const own = {
    'mixed-port': 7890,
    'allow-lan': false,
    mode: 'rule',
    'external-controller': '',
    authentication: [],
    'proxy-providers': { lines: { path: '/home/profiles/providers/7/proxies/etc/passwd' } },
    'rule-providers': { ads: { path: '/home/profiles/providers/7/rules/config.yaml' } },
  }
  const whole = builtFrom(hostile)
  expect(whole).toMatchObject(own)
  // `toMatchObject` ignores additional keys, so the absence of this one needs its own check.
  expect(Object.keys(whole)).not.toContain('listeners')
  // An overlay has to name what it removes, with null, since a key that it omits would keep the
  // value of the stored profile.
  const removed = { listeners: null, mitm: null, 'external-ui': null, 'socks-port': null }
  expect(builtFrom(hostile, asBase)).toMatchObject({ ...own, ...removed })
})

test('a damaged profile is not built', () => {
  // The proxy has no name, and the error gives its position in the list.
  const damaged = { ...plain, proxies: [{ type: 'vless' }] }
  expect(() => makeRealProfile(stateOf(damaged))).toThrow(
    'proxies[0]: expected an object with a name',
  )
})
