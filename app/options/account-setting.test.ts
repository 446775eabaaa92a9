/*
 * Tests the two settings that belong to an account, domain routes and the exit proxy, from saving
 * to the patches that the connection reads. Each test opens a container of its own with a
 * signed-in account, a plan and one selected profile. The tests then change the plan, the selected
 * profile or the stored text, and look at what is still accepted or applied.
 */
import { expect, test } from 'vitest'
import { accountAnswers } from '../account/answers.ts'
import { platformAccountProvider } from '../account/session/signed-in.ts'
import { accountKeys } from '../account/session/token-keys.ts'
import { signedInState } from '../account/testing/signed-in-state.ts'
import {
  accountRoutingReadProvider,
  domainRoutingPatchProvider,
  mayConnectProvider,
  socks5ChainPatchProvider,
} from '../connection/account-answers.ts'
import { Socks5ChainConfig } from '../core/socks5-chain-config.ts'
import { platformConfigProvider } from '../platform/config/load.ts'
import { platformConfig } from '../platform/testing/test-platform.ts'
import { normalProfile } from '../profiles/profile.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { override } from '../state/container/container.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { optionAnswers } from './answers.ts'
import { domainRoutingProvider } from './domain-routing/routes.ts'
import { socks5ChainProvider } from './exit-chain/chain.ts'

const email = 'ann@home.test'
const url = 'https://api.torvane.test/s/token'
const keys = accountKeys('torvane-test')

/** An app with a signed-in account and its profile. `plan` overrides fields of the plan. */
async function open(plan: object = {}) {
  // The profile has the same address as the account's `subscribe_url` below, which makes it the
  // profile of the plan.
  const profile = { ...normalProfile({ url }), order: 0 }
  const state = await testContainer([
    ...accountAnswers,
    ...optionAnswers,
    override(platformConfigProvider, platformConfig()),
    override(platformAccountProvider, signedInState({ email, subscribe_url: url, ...plan })),
    override(profilesProvider, [profile]),
    override(currentProfileIdProvider, profile.id),
  ])
  // This is the store that the settings load from. Tests write to it directly to get text in there
  // that `save` would refuse.
  const { keys: store } = state.read(deviceProvider)
  return { state, store, profile }
}

/**
 * `as const` keeps the pair a tuple and `direct` a literal type; otherwise the map would hold
 * plain strings.
 */
const routes = new Map([['home.test', 'direct']] as const)
const chain = { ...Socks5ChainConfig.defaults, enabled: true, host: 'exit.test' }
/**
 * What the two patches give when nothing may be applied: no routes, and no proxy configuration.
 */
const noWays = [new Map(), { config: null, allowed: false }]

test('domain routes and exit proxy apply only to the profile of the person’s plan', async () => {
  const { state } = await open()
  // A function, because the patches must be read anew after the profile has changed.
  const ways = () => [state.read(domainRoutingPatchProvider), state.read(socks5ChainPatchProvider)]
  await state.notifier(domainRoutingProvider).save(email, routes)
  await state.notifier(socks5ChainProvider).save(email, chain)
  // The patches are read without waiting below, so the stored settings must have been loaded by
  // then.
  await state.ready(accountRoutingReadProvider)
  expect(ways()).toEqual([routes, { config: chain, allowed: true }])
  expect(state.read(mayConnectProvider)).toBe(true)
  // Selects another profile while the account and its saved settings stay the same. Only the
  // patches and the permission to connect change.
  state.notifier(currentProfileIdProvider).set(1n)
  expect(ways()).toEqual(noWays)
  expect(state.read(mayConnectProvider)).toBe(false)
})

test.each([
  ['free', { is_free: true, socks5_chain_enabled: false }],
  ['used up', { d: 1 }],
  ['over', { expired_at: 1 }],
])('a plan that is %s allows none', async (_, plan) => {
  const { state } = await open(plan)
  const unavailable = 'unavailable'
  const { notifier } = state
  // The refusal comes from `check`, which `save` calls before it marks a change or writes
  // anything.
  await expect(notifier(domainRoutingProvider).save(email, routes)).rejects.toThrow(unavailable)
  await expect(notifier(socks5ChainProvider).save(email, chain)).rejects.toThrow(unavailable)
  // An exit proxy that is turned off can be saved under each of these plans, so a person can still
  // switch it off after the plan has ended. A rejection here would fail the test.
  await notifier(socks5ChainProvider).save(email, { ...chain, enabled: false })
})

test('accepts only domain routes and exit proxies that the core supports', async () => {
  const { state, store } = await open()
  const routing = state.notifier(domainRoutingProvider)
  // The first list fails for its capital letter, the second for its length: it runs from `0.test`
  // to `100.test`, which makes 101 names.
  for (const names of [['Home.test'], Array.from({ length: 101 }, (_, at) => `${at}.test`)]) {
    const wrong = new Map(names.map((name) => [name, 'direct'] as const))
    await expect(routing.save(email, wrong)).rejects.toThrow('unavailable')
  }
  // The host must be a bare name, so an address with a scheme is refused.
  const nowhere = { ...chain, host: 'https://exit.test' }
  const save = state.notifier(socks5ChainProvider).save(email, nowhere)
  await expect(save).rejects.toThrow('unavailable')
  // Loading is more lenient than saving. The name with a capital letter and the unknown way `away`
  // are dropped, and the valid `home.test` remains instead of the whole setting failing.
  await store.write(
    keys.domainRoutes(email),
    '{"Home.test":"direct","a.test":"away","home.test":"direct"}',
  )
  // The notifier doesn't notice a direct write to the store, so it has to read again.
  routing.reload()
  expect(await state.ready(domainRoutingProvider)).toEqual(routes)
})

test('nothing is applied while the stored exit proxy can’t be read', async () => {
  const { state, store } = await open()
  // This is valid JSON but not an object, so the parsing passes and the conversion fails. The
  // error reaches whoever waits for the account's routing.
  await store.write(keys.socks5Chain(email), '[]')
  await expect(state.ready(accountRoutingReadProvider)).rejects.toThrow('expected an object')
  // Only two fields are stored. The others come from the defaults, so the result equals `chain`.
  await store.write(keys.socks5Chain(email), '{"enabled":true,"host":"exit.test"}')
  state.notifier(socks5ChainProvider).reload()
  await state.ready(accountRoutingReadProvider)
  expect(state.read(socks5ChainPatchProvider)).toEqual({ config: chain, allowed: true })
})
