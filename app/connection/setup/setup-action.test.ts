/*
 * Runs the setup action against a real core and judges the result by what a request through the
 * core's port gets: a refused connection, a 403 or the page's own answer. `openApp` builds the
 * state and starts the core, `choose` stores and selects a profile, and nothing reaches the core
 * until a test calls `setRunning`, `applyProfile`, `fullSetup` or a restart. Spies on the core
 * controller show whether a configuration was sent or the present one was kept. Tests about a
 * later page use `openAgain`, which builds a second state on the same device, so both states act
 * on one core and one port.
 */
import { once } from 'node:events'
import { connect, createServer } from 'node:net'
import { expect, onTestFinished, test, vi } from 'vitest'
import { type ChannelEvent, coreChannel, serviceChannel } from '../../../device/channels.ts'
import type { CoreEvent } from '../../../device/core-protocol.ts'
import { killCore } from '../../../host/core/testing/kill-core.ts'
import { echoPage, fetchThrough, freePort, testCore } from '../../../host/core/testing/test-core.ts'
import { waitTimeoutMs } from '../../../tools/testing/wait-timeout.ts'
import { authorizeCore } from '../../core/bridge/authorize-code.ts'
import { type Dialogs, dialogsProvider } from '../../elements/messages/dialogs.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { normalProfile, path } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import { NetworkProps } from '../../settings/network-props.ts'
import { isStartProvider, startTimeProvider } from '../../state/connection.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { hold } from '../../state/container/provide.ts'
import { coreControllerProvider, coreHandlerProvider, serviceProvider } from '../../state/core.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { initProvider } from '../../state/global-state.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import {
  appSettingProvider,
  currentProfileIdProvider,
  networkSettingProvider,
  patchClashConfigProvider,
  vpnSettingProvider,
} from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { awaitsPlanProvider, mayConnectProvider, mayGoOnProvider } from '../account-answers.ts'
import { connectionAnswers } from '../answers.ts'
import { coreActionProvider } from '../core-action.ts'
import { coreLibProvider } from '../core-lib.ts'
import { modeActionProvider } from '../mode-action.ts'
import { runningVpnOptionsProvider } from '../run-time.ts'
import { simpleConnectionActionProvider } from '../toggle-action.ts'
import { vpnOptionsProvider } from '../vpn-options.ts'
import { suspendProvider } from '../wifi.ts'
import { setupActionProvider } from './setup-action.ts'

// A request for the TUN permission is refused by default. A test that needs another answer queues
// it with `mockResolvedValueOnce`, after which refusals resume.
vi.mock('../../core/bridge/authorize-code.ts', () => ({
  authorizeCore: vi.fn(async () => 'error'),
}))

/** Creates a profile with one line, and counts the line's connections. */
async function profileWithLine() {
  // A second core plays the line's proxy server. It passes traffic on directly, so the page still
  // answers, and its events prove that the request took the line.
  const { port, events } = await testCore({ rules: ['MATCH,DIRECT'] })
  const content = {
    proxies: [{ name: 'Tokyo', type: 'http', server: '127.0.0.1', port }],
    'proxy-groups': [{ name: 'Lines', type: 'select', proxies: ['Tokyo'] }],
    // With a rule in the profile, its MATCH rule applies to local addresses too.
    rules: ['DOMAIN,ads.test,REJECT', 'MATCH,Lines'],
  }
  // The events are counted at the time of the call, so a test can compare the totals before and
  // after a step.
  return { content, carried: () => events.filter(({ type }) => type === 'request').length }
}

/** An open app on a machine with a real core. */
async function openApp() {
  const [page, port] = [await echoPage(), await freePort()]
  const showBanner = vi.fn<Dialogs['showBanner']>()
  // These three are providers and not plain values, so that a test can change the answer while the
  // app runs, through the notifier of the state concerned.
  const suspended = hold(false)
  const mayConnect = hold(true)
  const awaitsPlan = hold(false)
  const overrides = [
    ...connectionAnswers,
    override(mayConnectProvider, mayConnect),
    override(mayGoOnProvider, true),
    override(awaitsPlanProvider, awaitsPlan),
    override(initProvider, true),
    // The requested page is on this machine, but the test needs it to go through the line.
    override(networkSettingProvider, { ...NetworkProps.defaults, bypassPrivateRoute: false }),
    override(suspendProvider, suspended),
    override(dialogsProvider, { showBanner } as Partial<Dialogs> as Dialogs),
  ]
  const state = await testContainer(overrides)
  // The port has to be in the settings before a profile is applied, because `ask` and `keepOpen`
  // connect to this one.
  state.notifier(patchClashConfigProvider).update((config) => ({ ...config, mixedPort: port }))
  await state.notifier(coreActionProvider).startCore()
  return {
    state,
    port,
    suspended,
    mayConnect,
    awaitsPlan,
    overrides,
    setup: state.notifier(setupActionProvider),
    setupConfig: vi.spyOn(state.read(coreControllerProvider), 'setupConfig'),
    /** Sends a request through the core's port, and returns the answer. */
    ask: () => fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`),
    /** Opens a keep-alive connection through the port, and returns a function that sends another request on it. */
    keepOpen: async () => {
      // A socket without an error listener would throw when the core resets the connection, which
      // some tests expect to happen.
      const client = connect(port, '127.0.0.1').on('error', () => {})
      // Listening starts before any request, so a close that happens between two requests isn't
      // missed.
      const ended = new Promise((resolve) => client.on('close', () => resolve('closed')))
      client.write(`CONNECT 127.0.0.1:${page} HTTP/1.1\r\n\r\n`)
      // Waits for the answer to CONNECT. Otherwise the next request could take that answer for the
      // page's.
      await once(client, 'data')
      return () => {
        client.write('GET / HTTP/1.0\r\n\r\n')
        // A closed connection sends no more data, so waiting for data alone could hang. `once`
        // rejects if the socket reports an error first, and then the result also comes from the
        // close: 'closed'.
        return Promise.race([ended, once(client, 'data').then(String, () => ended)])
      }
    },
    told: () => showBanner.mock.calls.map(([text]) => text),
    // Writes the file before the profile is listed and selected, so that a setup finds it in
    // place. It doesn't apply the profile, which lets tests change more before they do.
    choose: async (content: object) => {
      const profile = normalProfile({ label: 'Home' })
      const file = path(profile, state.read(appPathProvider))
      await state.read(deviceProvider).files.write(file, JSON.stringify(content))
      state.notifier(profilesProvider).put(profile)
      state.notifier(currentProfileIdProvider).set(profile.id)
      return profile
    },
  }
}

/**
 * The three outcomes of `ask`. This one means that nothing listens on the port, 'refused 403' that
 * the core listens but turns the request down, and 'GET / ' that the page was reached and echoed
 * the request.
 */
const closed = 'ECONNREFUSED'
const rejected = 'refused 403'
const answered = 'GET / '

test('a person connects, takes another profile, and disconnects', async () => {
  const { setup, setupConfig, choose, ask, keepOpen, state } = await openApp()
  const [first, second] = [await profileWithLine(), await profileWithLine()]
  await choose(first.content)
  // A selected profile opens no port by itself.
  await expect(ask()).rejects.toThrow(closed)
  expect(await setup.setRunning(true)).toBe(true)
  expect(await ask()).toBe(answered)
  const askAgain = await keepOpen()
  // The first line has carried the request by `ask` and the CONNECT by `keepOpen`, which makes 2.
  expect([first.carried(), second.carried()]).toEqual([2, 0])

  await choose(second.content)
  expect(await setup.fullSetup()).toBe(true)
  // Applying the new profile ends the open connections. Without that, this tunnel would go on
  // through the first line, whose count therefore stays at 2 below.
  expect(await askAgain(), 'a connection by the former profile').toBe('closed')
  expect(await ask()).toBe(answered)
  expect([first.carried(), second.carried()]).toEqual([2, 1])

  await setup.setRunning(false)
  await expect(ask()).rejects.toThrow(closed)
  expect(state.read(isStartProvider)).toBe(false)
  // Forgets the calls made so far, while the spy still passes new ones on to the core.
  setupConfig.mockClear()
  await setup.setRunning(true)
  expect(await ask()).toBe(answered)
  // The start finds the core's configuration current, so it opens the port without applying the
  // profile again.
  expect(setupConfig, 'nothing has changed').not.toHaveBeenCalled()
})

test('changed settings apply before any traffic flows', async () => {
  const { setup, choose, ask, state } = await openApp()
  const profile = await choose((await profileWithLine()).content)
  await setup.setRunning(true)
  expect(await ask()).toBe(answered)
  await setup.setRunning(false)
  // The change is made while the connection is off, so it is up to the start to notice it. If the
  // port opened with the former configuration, the request would still be answered.
  state.notifier(profilesProvider).put({ ...profile, matchTarget: 'REJECT' })
  await setup.setRunning(true)
  expect(await ask()).toBe(rejected)
})

test('another mode reaches the core without a new configuration', async () => {
  const { setup, setupConfig, choose, ask, state } = await openApp()
  const { content, carried } = await profileWithLine()
  // The address rule comes before MATCH and refuses the local page. In rule mode the request
  // fails, while global mode passes over the rules and uses the line, so the answer tells which
  // mode the core has.
  await choose({ ...content, rules: ['IP-CIDR,127.0.0.0/8,REJECT', 'MATCH,Lines'] })
  await setup.setRunning(true)
  expect(await ask()).toBe(rejected)
  setupConfig.mockClear()
  await state.notifier(modeActionProvider).changeMode('global')
  setup.updateConfigDebounce()
  // The update is debounced, so the request is repeated until the mode has arrived. Attempts
  // before that are refused by the core and never reach the line, which is why the count below is
  // exactly 1.
  await vi.waitFor(async () => expect(await ask()).toBe(answered), waitTimeoutMs)
  expect(carried()).toBe(1)
  await setup.restartVpn()
  expect(await ask()).toBe(answered)
  expect(setupConfig).not.toHaveBeenCalled()

  // From here on, the light update fails. The restart has to notice that the core still has the
  // former mode, and bring it the new one before traffic flows.
  vi.spyOn(state.read(coreHandlerProvider), 'updateConfig').mockRejectedValue(new Error('Lost'))
  await state.notifier(modeActionProvider).changeMode('rule')
  await setup.restartVpn()
  expect(await ask(), 'a mode that was never told').toBe(rejected)
})

test.each([
  ['the core can’t use', { rules: ['MATCH,Nowhere'] }, 'Nowhere'],
  ['can’t be built', { proxies: 'none' }, 'proxies'],
])('with a profile that %s, there is no connection', async (_, fault, reason) => {
  const { setup, choose, ask, told, state } = await openApp()
  const { content } = await profileWithLine()
  await choose(content)
  await setup.setRunning(true)
  // The fault replaces one key of a profile that worked a moment ago. As the connection is on, the
  // test also shows that a failed setup closes it, and doesn't leave the former profile carrying
  // traffic.
  await choose({ ...content, ...fault })
  expect(await setup.fullSetup()).toBe(false)
  expect(told().join()).toContain(reason)
  await expect(ask()).rejects.toThrow(closed)
  expect(state.read(isStartProvider)).toBe(false)
  // Another start meets the same fault: it has to apply the profile first, and gives up before the
  // port opens.
  expect(await setup.setRunning(true)).toBe(false)
  await expect(ask()).rejects.toThrow(closed)
})

test('applying a profile that is deleted meanwhile fails without a message', async () => {
  const { setup, setupConfig, choose, told, state } = await openApp()
  const { id } = await choose((await profileWithLine()).content)
  await setup.fullSetup()
  // Deletes the profile at the last moment before the core gets it. The replacement holds for one
  // call, so the inner `setupConfig` runs the real method and doesn't call itself again.
  setupConfig.mockImplementationOnce(async (...sent) => {
    await state.notifier(profilesActionProvider).deleteProfile(id)
    return state.read(coreControllerProvider).setupConfig(...sent)
  })
  // Nothing has changed since the first setup, so `force` is needed to send the configuration
  // again.
  expect(await setup.applyProfile({ force: true })).toBe(false)
  expect(told()).toEqual([])
})

test('a missing profile or file is replaced', async () => {
  const { setup, choose, state } = await openApp()
  const profile = await choose((await profileWithLine()).content)
  const chosen = state.notifier(currentProfileIdProvider)
  // No profile has this id. The setup falls back to the first one in the list, and also stores its
  // id as the selected one.
  chosen.set(5n)
  expect(await setup.applyProfile()).toBe(true)
  expect(chosen.state).toBe(profile.id)

  const download = vi.spyOn(state.notifier(profilesActionProvider), 'updateProfile')
  // The download does nothing, so no request leaves the machine and the file stays missing. That
  // is why the result of the last `applyProfile` isn't checked.
  download.mockResolvedValue()
  // The URL makes this a profile that can be downloaded again. Its file is never written, unlike
  // those made by `choose`.
  const subscription = normalProfile({ url: 'https://lines.test' })
  state.notifier(profilesProvider).put(subscription)
  chosen.set(subscription.id)
  await setup.applyProfile()
  expect(download).toHaveBeenCalledWith(expect.objectContaining({ id: subscription.id }))
})

test('the TUN permission is requested once, and a refusal turns the setting off', async () => {
  const { setup, choose, ask, told, state } = await openApp()
  await choose((await profileWithLine()).content)
  const core = state.notifier(patchClashConfigProvider)
  const wantTun = () =>
    core.update((config) => ({ ...config, tun: { ...config.tun, enable: true } }))
  wantTun()
  expect(await setup.setRunning(true)).toBe(true)
  // The refusal costs the person TUN mode but not the connection, which has started all the same.
  expect(core.state.tun.enable).toBe(false)
  expect(told()).toEqual(['TUN mode could not be authorized, so it was turned off.'])

  // Grants the permission for one request. If the setup after the core's restart asked again, it
  // would get the default refusal and turn TUN off, so the setting that is still on below proves
  // that it doesn't ask twice.
  vi.mocked(authorizeCore).mockResolvedValueOnce('restart')
  const restart = vi.spyOn(state.notifier(coreActionProvider), 'restartCore')
  wantTun()
  expect(await setup.applyProfile()).toBe(true)
  expect(restart).toHaveBeenCalledOnce()
  expect(core.state.tun.enable).toBe(true)
  expect(await ask()).toBe(answered)
})

test('a port that is taken keeps the connection off', async () => {
  const { setup, choose, ask, state, port } = await openApp()
  await choose((await profileWithLine()).content)
  // Takes the port that the core is about to open. The start then reports false and doesn't throw,
  // and the connection isn't shown as on.
  const other = createServer().listen(port, '127.0.0.1')
  expect(await setup.setRunning(true)).toBe(false)
  expect(state.read(isStartProvider)).toBe(false)
  other.close()
  await setup.setRunning(true)
  expect(await ask()).toBe(answered)
})

test('of several requests the last one holds', async () => {
  const { setup, choose, ask, state } = await openApp()
  await choose((await profileWithLine()).content)
  // The calls overlap, because none is awaited before the next begins. The order in which they
  // were made decides: on then off ends off, and on, off, on ends on.
  await Promise.all([setup.setRunning(true), setup.setRunning(false)])
  await expect(ask()).rejects.toThrow(closed)
  expect(state.read(isStartProvider)).toBe(false)
  await Promise.all([true, false, true].map((running) => setup.setRunning(running)))
  expect(await ask()).toBe(answered)
  expect(state.read(isStartProvider)).toBe(true)
})

test('after a failed stop, the connection is still shown as on', async () => {
  const { setup, choose, ask, state } = await openApp()
  await choose((await profileWithLine()).content)
  await setup.setRunning(true)
  const startTime = state.read(startTimeProvider)
  const stopListener = vi.spyOn(state.read(coreHandlerProvider), 'stopListener')
  // The call fails before it reaches the core, so the port really stays open. The state has to
  // match that, including the start time, or the shown duration would begin again.
  stopListener.mockRejectedValueOnce(new Error('The port is stuck'))
  await expect(setup.setRunning(false)).rejects.toThrow('stuck')
  expect(await ask()).toBe(answered)
  expect(state.read(startTimeProvider)).toBe(startTime)
})

test('after a crash the connection comes back, also when the groups are reloaded too early', async () => {
  const { setup, setupConfig, choose, ask, state } = await openApp()
  await choose((await profileWithLine()).content)
  await setup.setRunning(true)
  const startTime = state.read(startTimeProvider)
  // Ends the core without telling the connection state, which therefore still counts as started.
  // `restartCore` relies on this to choose a new start over a mere setup.
  await state.read(serviceProvider).shutdown()
  await expect(ask()).rejects.toThrow(closed)
  setupConfig.mockImplementationOnce(async (...sent) => {
    // The new core has no configuration yet at this point, so the groups are read too early. The
    // setup that follows must still succeed.
    await state.notifier(proxiesActionProvider).updateGroups()
    return await state.read(coreControllerProvider).setupConfig(...sent)
  })
  expect(await setup.restartCore()).toBe(true)
  expect(await ask()).toBe(answered)
  expect(state.read(startTimeProvider)).toBe(startTime)
})

test('while the plan gets other lines, the connection can be restarted, by the person or after a crash', async () => {
  const { setup, choose, ask, state, mayConnect } = await openApp()
  await choose((await profileWithLine()).content)
  await setup.setRunning(true)
  // `setRunning(true)` would now be refused. A restart of the VPN asks only whether the connection
  // is on, and a restart of the core also accepts `mayGoOnProvider`, which `openApp` sets to true.
  state.notifier(mayConnect).set(false)
  // Makes the wanted VPN options differ from the running ones, so that the comparison below shows
  // that the restart took them over.
  state.notifier(vpnSettingProvider).update((vpn) => ({ ...vpn, ipv6: !vpn.ipv6 }))
  await setup.restartVpn()
  expect(await ask()).toBe(answered)
  expect(state.read(runningVpnOptionsProvider)).toEqual(state.read(vpnOptionsProvider))
  await setup.restartCore()
  expect(await ask()).toBe(answered)
})

test('in a network where the person wants none, the connection pauses', async () => {
  const { setup, choose, ask, state, suspended } = await openApp()
  await choose((await profileWithLine()).content)
  state.notifier(suspended).set(true)
  await setup.setRunning(true)
  await expect(ask()).rejects.toThrow(closed)
  // The running options are null exactly while the connection is paused. The change is handled in
  // the background, so a request sent at once could still meet the former state.
  const follow = async (isSuspended: boolean) => {
    state.notifier(suspended).set(isSuspended)
    await vi.waitFor(
      () => expect(state.read(runningVpnOptionsProvider) === null).toBe(isSuspended),
      waitTimeoutMs,
    )
  }
  await follow(false)
  expect(await ask()).toBe(answered)
  await follow(true)
  await expect(ask()).rejects.toThrow(closed)
  // A pause doesn't withdraw the wish to be connected. If it did, the connection couldn't come
  // back in the next network.
  expect(state.read(isStartProvider)).toBe(true)
})

/** The state of the next page after the first one was closed. */
async function openAgain({ state, overrides }: Awaited<ReturnType<typeof openApp>>) {
  // What the next page shares with the first. The rest starts anew, such as the start time and
  // what the setup knows of the core's configuration, and has to be found out from the service and
  // the core.
  const kept = [
    profilesProvider,
    currentProfileIdProvider,
    patchClashConfigProvider,
    deviceProvider,
    appPathProvider,
  ]
  // With `initProvider` at false the launch is still pending. With the true of `openApp`,
  // `initStatus` would return at once and test nothing.
  const next = new StateContainer([
    ...overrides,
    override(initProvider, false),
    ...kept.map((provider) => override<unknown>(provider, state.read<unknown>(provider))),
  ])
  onTestFinished(() => next.dispose())
  await next.notifier(coreActionProvider).startCore()
  return next
}

test('a page that opens later goes on with the connection', async () => {
  const app = await openApp()
  const { setup, choose, ask, state } = app
  await choose((await profileWithLine()).content)
  await setup.setRunning(true)
  const next = await openAgain(app)
  const setupConfig = vi.spyOn(next.read(coreControllerProvider), 'setupConfig')
  await next.notifier(setupActionProvider).initStatus()
  const began = await state.read(serviceProvider).getRunTime()
  // A precision of -2 allows a difference below 50, half of 10². If the connection began at 1000,
  // then 1049 passes and 1050 fails.
  expect(next.read(startTimeProvider)).toBeCloseTo(began!, -2)
  // The launch recalls the configuration that the core already has and finds it current, so the
  // running connection isn't configured again.
  expect(setupConfig).not.toHaveBeenCalled()
  expect(await ask()).toBe(answered)
  await next.notifier(setupActionProvider).setRunning(false)
  await expect(ask()).rejects.toThrow(closed)
})

test('a person who can’t connect reads the reason in the connection’s own place', async () => {
  const { state, port, choose, setup, told } = await openApp()
  await choose((await profileWithLine()).content)
  await setup.applyProfile()
  // Makes the applied configuration outdated. The start then goes through `applyProfile` with its
  // `onFailure`, so a port that can't be opened ends up in the toggle's state and not in a banner.
  state.notifier(networkSettingProvider).update((network) => ({
    ...network,
    appendSystemDns: !network.appendSystemDns,
  }))
  await using other = createServer()
  // The port is surely taken only once the server listens.
  await once(other.listen(port, '127.0.0.1'), 'listening')
  await state.notifier(simpleConnectionActionProvider).toggle()
  expect(state.read(simpleConnectionActionProvider)).toMatchObject({
    status: 'failed',
    error: { code: 'port_unavailable', details: { usedPort: port } },
  })
  const service = state.read(serviceProvider)
  await service.shutdown()
  // With this status, applying the profile first restarts the core. The failure of that restart
  // has to take the same way to the toggle as the one of the port.
  state.notifier(coreStatusProvider).set('disconnected')
  vi.spyOn(service, 'init').mockResolvedValue('The core is missing')
  await state.notifier(simpleConnectionActionProvider).toggle()
  expect(state.read(simpleConnectionActionProvider)).toMatchObject({
    status: 'failed',
    error: { message: 'The core is missing' },
  })
  // Covers both failures: neither was also shown as a banner.
  expect(told()).toEqual([])
})

test('a page that opens later shows no connection when another program has taken the port', async () => {
  const app = await openApp()
  await app.choose((await profileWithLine()).content)
  await app.setup.setRunning(true)
  // Closes the port behind the app's back. The service still reports a running connection, while
  // the other program can take the port.
  await app.state.read(coreHandlerProvider).stopListener()
  await using other = createServer()
  await once(other.listen(app.port, '127.0.0.1'), 'listening')
  const next = await openAgain(app)
  await next.notifier(setupActionProvider).adoptRunning()
  expect(next.read(isStartProvider)).toBe(false)
  // The next page was built with the same `showBanner`, so the first page's list also holds its
  // messages.
  expect(app.told().join()).toContain('another program uses it')
})

test('while a later page doesn’t know the plan, the connection outlasts a restart and a crash', async () => {
  const app = await openApp()
  await app.choose((await profileWithLine()).content)
  await app.setup.setRunning(true)
  const next = await openAgain(app)
  next.notifier(app.mayConnect).set(false)
  next.notifier(app.awaitsPlan).set(true)
  const setup = next.notifier(setupActionProvider)
  await setup.adoptRunning()
  // Gives the restart changed options to apply, although the plan isn't known and a start by
  // `setRunning` would be refused.
  next.notifier(vpnSettingProvider).update((vpn) => ({ ...vpn, ipv6: !vpn.ipv6 }))
  await setup.restartVpn()
  expect(await app.ask()).toBe(answered)

  const { channels, system } = next.read(deviceProvider)
  // Follows the channel before the core is killed, so that the crash event can't be missed. The
  // follower is never aborted, and its failure when the channel ends is ignored.
  const crash = new Promise<void>((resolve) => {
    const hear = ({ argument }: ChannelEvent) => {
      if ((argument as Partial<CoreEvent>).type === 'crash') resolve()
    }
    channels.follow(serviceChannel, hear, new AbortController().signal).catch(() => {})
  })
  killCore((await system.directories()).data)
  await crash
  next.notifier(coreLibProvider).noteEnd()
  expect(await setup.restartCore()).toBe(true)
  expect(await app.ask()).toBe(answered)
  expect(next.read(isStartProvider)).toBe(true)
})

test.each([false, true])(
  'a page that learns the plan late connects then, at the start: %s',
  async (autoRun) => {
    const app = await openApp()
    await app.choose((await profileWithLine()).content)
    await app.setup.setRunning(true)
    // The next page finds a connection whose core was closed, or none but the wish for one.
    const close = JSON.stringify({ id: '', method: 'config.close' })
    // Goes straight to the core, so the app's state doesn't learn of it. The port stays open, but
    // the core refuses what comes in.
    await app.state.read(deviceProvider).channels.call(coreChannel, 'invoke', close)
    expect(await app.ask()).toBe(rejected)
    // Without `autoRun`, the wish for a connection comes from the run time that the service still
    // reports. With it, the connection is ended first, so that the setting alone carries the wish.
    if (autoRun) await app.setup.setRunning(false)
    const next = await openAgain(app)
    next.notifier(appSettingProvider).update((settings) => ({ ...settings, autoRun }))
    next.notifier(app.mayConnect).set(false)
    next.notifier(app.awaitsPlan).set(true)
    await next.notifier(setupActionProvider).initStatus()
    // The plan doesn't yet allow a connection, and a core without a configuration counts as new,
    // so there is nothing to continue. The launch stops, but remembers that a connection was
    // wanted.
    expect(next.read(isStartProvider)).toBe(false)
    // This must come before `awaitsPlan` turns false. That change triggers the delayed start,
    // which reads `mayConnect` at that moment. In the other order it would find false, drop the
    // wish and never connect.
    next.notifier(app.mayConnect).set(true)
    next.notifier(app.awaitsPlan).set(false)
    // The start runs in the background, so the request is repeated. A refused one becomes its
    // error code, which doesn't match and leads to another attempt.
    await expect.poll(() => app.ask().catch(({ code }) => code)).toBe(answered)
    expect(next.read(isStartProvider)).toBe(true)
    // Waits for what else the start does.
    await next.notifier(setupActionProvider).applyProfile()
  },
)

test('a page that opens later closes what another one had only half opened', async () => {
  const app = await openApp()
  await app.choose((await profileWithLine()).content)
  await app.setup.applyProfile()
  // Opens the port without going through the running connection, as if the page had closed
  // halfway. The next page finds a port that answers but no connection to continue, and has to
  // close it.
  await app.state.read(coreHandlerProvider).startListener()
  expect(await app.ask()).toBe(answered)
  const next = await openAgain(app)
  await next.notifier(setupActionProvider).initStatus()
  await expect(app.ask()).rejects.toThrow(closed)
})
