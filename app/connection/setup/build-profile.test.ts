/*
 * Builds configurations from a profile on disk and checks what comes out: when the core is left to
 * read the profile itself, when the digest changes, and which other profiles and rule sets are
 * brought in. `builder` prepares the app and a profile file once, and each call of its `build`
 * then varies a few inputs against that state. Calls within a test share the files, so a later
 * build sees what an earlier step wrote.
 */
import { expect, test } from 'vitest'
import { parse } from 'yaml'
import { ProxyGroup } from '../../core/custom/proxy-group.ts'
import { parseRule } from '../../core/rules/rule.ts'
import { Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { ClashProvider, corePath } from '../../profiles/rule-sets/clash-provider.ts'
import { save } from '../../profiles/scripts/script.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { containerWithCore } from '../../state/testing/container-with-core.ts'
import { buildProfile } from './build-profile.ts'
import { readSetupInputs, type SetupInputs } from './setup-inputs.ts'
import { emptySetupState, type SetupState } from './setup-state.ts'

/**
 * Holds only the script's metadata. Its code is stored separately with `save`, which lets one
 * script stand for both an empty and a working one.
 */
const script = { id: 5n, label: 'Mine', lastUpdateTime: new Date(0), url: null, order: null }

/** Builds profile 7 in an app that has only that one. */
async function builder() {
  const state = await containerWithCore()
  const { files } = state.read(deviceProvider)
  const appPath = state.read(appPathProvider)
  const inputs = await readSetupInputs(state.read, state.ready)
  const write = (rules: string[]) => {
    const proxies = [{ name: 'Tokyo', type: 'vless' }]
    const groups = [{ name: 'Lines', type: 'select', proxies: ['Tokyo'] }]
    const content = JSON.stringify({ proxies, 'proxy-groups': groups, rules })
    return files.write(appPath.getProfilePath('7'), content)
  }
  // The MATCH rule is where "Lines" comes from, which the first test expects as the fallback
  // target.
  await write(['DOMAIN,ads.test,REJECT', 'MATCH,Lines'])
  // `setup` replaces fields of the profile's state, and `account` replaces inputs beside it, such
  // as the domain routes.
  const build = (setup: Partial<SetupState>, account: Partial<SetupInputs> = {}) => {
    const changed = { ...emptySetupState, profileId: 7n, ...setup }
    return buildProfile({ ...inputs, ...account, state: changed }, state)
  }
  return { build, write, files, appPath }
}

const read = (yaml: string | Uint8Array) =>
  parse(typeof yaml === 'string' ? yaml : new TextDecoder().decode(yaml))

test('the core reads a profile itself unless the app changes more than its settings', async () => {
  const { build, files, appPath } = await builder()
  const { base, yaml } = await build({ addedRules: [parseRule('DOMAIN,shop.test,DIRECT', 1n)] })
  expect(base).toMatchObject({ path: appPath.getProfilePath('7'), fallbackTarget: 'Lines' })
  // The profile's own two rules are absent, since the core takes them from the file at `path`.
  expect(read(base?.overlay ?? '').rules).toEqual(['DOMAIN,shop.test,DIRECT'])
  expect(yaml).toHaveLength(0)

  // An empty script has nothing to run, so the core can still read the profile itself.
  const scripted = { extendType: 'script', script } as const
  await save(script, '', appPath, files)
  expect((await build(scripted)).base, 'an empty script').not.toBeNull()
  await save(script, 'const main = () => ({ rules: ["DOMAIN,bank.test,REJECT"] })', appPath, files)
  const domainRoutes = new Map([['shop.test', 'direct']] as const)
  const chain = { config: { ...Socks5ChainConfig.defaults, enabled: true }, allowed: false }
  // Each build sets just one of the three conditions, which shows that each alone is enough for a
  // complete configuration.
  const whole = [
    await build(scripted),
    await build({}, { domainRoutes }),
    await build({}, { chain }),
  ]
  expect(whole.map(({ base }) => base)).toEqual([null, null, null])
  const [rewritten, routed, chained] = whole.map(({ yaml }) => read(yaml))
  expect(rewritten.rules[0]).toBe('DOMAIN,bank.test,REJECT')
  expect(routed.rules[0]).toBe('DOMAIN-SUFFIX,shop.test,DIRECT')
  // The chain is enabled but not allowed, so the proxy rejects its traffic. It keeps its name, to
  // which the group "Lines" refers.
  expect(chained.proxies).toEqual([{ name: 'Tokyo', type: 'reject' }])
})

test('a changed profile file changes the configuration’s digest', async () => {
  const { build, write } = await builder()
  // Equal inputs must give an equal digest, or an unchanged configuration would be sent again.
  const [first, same] = [await build({}), await build({})]
  expect(same).toEqual(first)
  await write(['MATCH,REJECT'])
  const { md5, base } = await build({})
  expect(md5).not.toBe(first.md5)
  // The overlay is the same although the file differs, so a digest of the overlay alone would miss
  // the change.
  expect(base?.overlay).toBe(first.base?.overlay)
})

test('a custom profile brings the profiles and rule sets that it uses', async () => {
  const { build, files, appPath } = await builder()
  const provider = (id: bigint, label: string) => ({
    ...ClashProvider.defaults,
    id,
    label,
    url: '',
  })
  // Both rule sets are offered to the build, but the rules name only "ads".
  const [ads, unused] = [provider(1n, 'ads'), provider(2n, 'unused')]
  await files.write(corePath(ads, appPath), 'payload: []')
  const group = {
    ...ProxyGroup.defaults,
    id: 1n,
    name: 'Mine',
    type: 'Selector',
    use: ['Work'],
  } as const
  const { yaml } = await build({
    profileType: 'custom',
    proxyGroups: [group],
    rules: [parseRule('RULE-SET,ads,REJECT', 1n)],
    clashProviders: [ads, unused],
    profileProviders: new Map([
      ['Work', 8n],
      ['Other', 9n],
    ]),
  })
  const configuration = read(yaml)
  // An exact comparison: "Other" must be missing, because no group uses it.
  expect(configuration['proxy-providers']).toEqual({
    Work: { type: 'file', path: appPath.getProfilePath('8') },
  })
  expect(configuration['rule-providers']).toMatchObject({ ads: { path: corePath(ads, appPath) } })
  expect(Object.keys(configuration['rule-providers'])).toEqual(['ads'])
})
