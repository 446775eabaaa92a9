/*
 * Checks which calls to the setup action and the core handler follow from a change of settings,
 * routes or connection status. `managedApp` builds the manager in a test container, replaces those
 * calls with recorders and returns `after`, which makes one change, lets a second of fake time
 * pass and gives the calls it caused. `applyRouting` isn't replaced, so the routing test sees the
 * calls that it makes in turn.
 */
import { expect, test, vi } from 'vitest'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import {
  domainRoutingPatchProvider,
  type Socks5ChainPatch,
  socks5ChainPatchProvider,
} from '../../connection/account-answers.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import type { DomainRoutes } from '../../core/rules/domain-route.ts'
import { Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { globalRulesProvider } from '../../profiles/rules/global-rules.ts'
import { override } from '../../state/container/container.ts'
import { hold } from '../../state/container/provide.ts'
import { coreHandlerProvider } from '../../state/core.ts'
import { type CoreStatus, coreStatusProvider } from '../../state/core-status.ts'
import { initProvider } from '../../state/global-state.ts'
import {
  appSettingProvider,
  currentProfileIdProvider,
  networkSettingProvider,
  patchClashConfigProvider,
} from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { coreManagerProvider } from './core-manager.ts'

async function managedApp() {
  fakeTimers()
  // Held providers take the place of the account's answers, so that a test can change them through
  // `state.notifier`.
  const routes = hold<DomainRoutes>(new Map())
  const chain = hold<Socks5ChainPatch>({ config: null, allowed: false })
  const state = await testContainer([
    override(domainRoutingPatchProvider, routes),
    override(socks5ChainPatchProvider, chain),
    override(globalRulesProvider, { status: 'ready', value: [] }),
  ])
  // Builds the manager, which sets up its listeners; changes made before this would go unnoticed.
  state.read(coreManagerProvider)
  const calls: string[] = []
  const watch = (owner: object, ...methods: string[]) => {
    for (const method of methods) {
      // Records a call as its name followed by its arguments as JSON, such as 'followLog true',
      // and resolves to true in place of the real work.
      const note = (...args: unknown[]) => {
        calls.push([method, ...args.map((arg) => JSON.stringify(arg))].join(' '))
        return Promise.resolve(true)
      }
      vi.spyOn(owner as Record<string, () => unknown>, method).mockImplementation(note)
    }
  }
  const setup = ['fullSetup', 'applyProfile', 'applyProfileDebounce', 'updateConfigDebounce']
  watch(state.notifier(setupActionProvider), ...setup)
  watch(state.read(coreHandlerProvider), 'closeConnections', 'followLog')
  /** Returns the recorded calls that a change causes. */
  const after = async (change: () => void) => {
    // Empties the array in place, since the recorders hold the same one. The result is that array
    // too, so it must be compared before the next `after`.
    calls.length = 0
    change()
    // Gives awaited steps, and work put off until after a frame such as `fullSetup`, time to run.
    await vi.advanceTimersByTimeAsync(1000)
    return calls
  }
  return { state, routes, chain, after }
}

test('a setting goes to the core in the lightest way that it can', async () => {
  const { state, after } = await managedApp()
  const core = state.notifier(patchClashConfigProvider)
  const network = state.notifier(networkSettingProvider)
  const update = ['updateConfigDebounce']
  const setup = ['applyProfileDebounce']
  expect(await after(() => core.update((c) => ({ ...c, mode: 'global' })))).toEqual(update)
  // Neither the update parameters nor the setup patch changes with this `ipv6`, so nothing is
  // sent.
  expect(await after(() => core.update((c) => ({ ...c, ipv6: true })))).toEqual([])
  expect(await after(() => core.update((c) => ({ ...c, globalUa: 'x' })))).toEqual(setup)
  expect(await after(() => network.update((n) => ({ ...n, appendSystemDns: true })))).toEqual(setup)
  const authentication = { enable: true, username: 'me', password: 'secret' }
  // Belongs to the same network setting as `appendSystemDns`, yet takes the lighter way: the
  // changed field decides, not the provider it lives in.
  expect(await after(() => network.update((n) => ({ ...n, authentication })))).toEqual(update)
  const chooseProfile = () => state.notifier(currentProfileIdProvider).set(7n)
  expect(await after(chooseProfile)).toEqual(['fullSetup'])
})

test('changed domain routes and exit proxies apply at once, to open connections too', async () => {
  const { state, routes, chain, after } = await managedApp()
  state.notifier(initProvider).set(true)
  const applied = ['applyProfile {"silence":true}', 'closeConnections']
  const direct = new Map([['shop.test', 'direct']] as const)
  const route = () => state.notifier(routes).set(direct)
  expect(await after(route)).toEqual(applied)
  const setChain = (config: Socks5ChainConfig | null, allowed: boolean) => () =>
    state.notifier(chain).set({ config, allowed })
  // Only `allowed` changes, with no config before or after, so nothing is applied. Removing a
  // config, as in the last step, does count.
  expect(await after(setChain(null, true))).toEqual([])
  expect(await after(setChain(Socks5ChainConfig.defaults, true))).toEqual(applied)
  expect(await after(setChain(null, true))).toEqual(applied)
})

test('each core is asked for its log while the settings want it', async () => {
  const { state, after } = await managedApp()
  const want = (openLogs: boolean) => () =>
    state.notifier(appSettingProvider).update((setting) => ({ ...setting, openLogs }))
  const become = (status: CoreStatus) => () => state.notifier(coreStatusProvider).set(status)
  expect(await after(become('connected'))).toEqual([])
  expect(await after(want(true))).toEqual(['followLog true'])
  // The wish for a log falls to false here, but a core that isn't connected isn't asked. With the
  // next 'connected' it turns true again, so the new core is asked.
  expect(await after(become('connecting'))).toEqual([])
  expect(await after(become('connected'))).toEqual(['followLog true'])
  expect(await after(want(false))).toEqual(['followLog false'])
})
