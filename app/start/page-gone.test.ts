/*
 * Checks that the core ends up in a state that matches the stored settings, whichever moment a
 * page vanishes at. A wrapper around the device cuts a page off after a given number of writes,
 * and the tests repeat a change with one more write each round until it completes before the cut.
 * After each cut, the host makes the calls left for it, requests through the core show what
 * passes, and the next page shows what was stored. The machine and its core are shared by all
 * pages of a test, so each round starts from the result of the former one.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import { serviceChannel } from '../../device/channels.ts'
import type { Device } from '../../device/device.ts'
import { DeviceError } from '../../device/device-error.ts'
import { killCore } from '../../host/core/testing/kill-core.ts'
import { echoPage, fetchThrough, freePort } from '../../host/core/testing/test-core.ts'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import { openMachine, password, register } from '../account/testing/open-app.ts'
import { coreActionProvider } from '../connection/core-action.ts'
import { modeActionProvider } from '../connection/mode-action.ts'
import { callsWithoutPageProvider } from '../connection/page-gone.ts'
import { runningVpnOptionsProvider } from '../connection/run-time.ts'
import { Socks5ChainConfig } from '../core/socks5-chain-config.ts'
import { proxiesActionProvider } from '../lines/proxies-action.ts'
import { socks5ChainProvider } from '../options/exit-chain/chain.ts'
import { selectedMapProvider } from '../profiles/current-profile.ts'
import type { StateContainer } from '../state/container/container.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import {
  networkSettingProvider,
  patchClashConfigProvider,
  vpnSettingProvider,
} from '../state/settings.ts'
import { createState } from './create-state.ts'
import { appStateManagerProvider } from './managers/app-state-manager.ts'
import { coreEventsProvider } from './managers/core-events.ts'
import { readStored } from './stored.ts'

const ann = 'ann@home.test'

/** The answers to a request through a working route, through a broken one, and from a core that blocks all traffic. */
const [works, fails, held] = ['GET / ', 'refused 502', 'refused 403']

/** A device whose page can be closed at any moment. */
function deviceOfPage(device: Device) {
  // The signal ends calls that take one; the promise, which can only reject, fails those that wait
  // for an answer.
  const gone = new AbortController()
  const lost = Promise.withResolvers<never>()
  // Keeps the rejection from counting as unhandled when no call is waiting at that moment.
  lost.promise.catch(() => {})
  // Counting down from Infinity does not reach zero, so a page stays until leaveAfter or leave is
  // called.
  let writesLeft = Infinity
  // Calling this again has no effect, so a test may call it after the count has already ended the
  // page.
  const leave = () => {
    gone.abort()
    lost.reject(new DeviceError('other', 'The page is gone', { code: 'unreachable' }))
  }
  // Once the page is gone, a call fails without reaching the device.
  const forward = (service: object, name: string) => async (argument: unknown[]) => {
    if (gone.signal.aborted) return await lost.promise
    const passed = argument.map((each) =>
      each instanceof AbortSignal ? AbortSignal.any([each, gone.signal]) : each,
    )
    // The call goes out before it is counted, so the write that uses up the count still reaches
    // the device. With leaveAfter(3), the third write arrives and the page goes a turn later.
    const answer = (service[name as keyof typeof service] as Method)(...passed)
    // Calls that the page has sent in the same turn still arrive.
    if (/^(call|commit|remove|run|set|write)/.test(name) && --writesLeft === 0)
      void nextTurn().then(leave)
    // Leaving fails the pending calls for the page only; what the device has begun may still
    // finish.
    return await Promise.race([answer, lost.promise])
  }
  const services = Object.entries(device).map(([name, service]) => {
    const methods = Object.keys(service).map((method) => {
      const call = forward(service, method)
      return [method, (...args: unknown[]) => call(args)]
    })
    return [name, Object.fromEntries(methods)]
  })
  return {
    device: Object.fromEntries(services) as Device,
    leave,
    // The count starts here, so writes made while the page was opening do not matter.
    leaveAfter: (writes: number) => {
      writesLeft = writes
    },
    isGone: () => gone.signal.aborted,
  }
}

type Method = (...args: unknown[]) => unknown

/** An app that is connected, with all traffic going through the line. */
async function connected() {
  const machine = await openMachine()
  register(machine.service, ann)
  const { state, account, setup, device, port } = await machine.open()
  await account.login(ann, password)
  await setup.applyProfile()
  // In this mode, requests follow the line chosen for GLOBAL, which the tests switch between a
  // working and a broken one.
  await state.notifier(modeActionProvider).changeMode('global')
  await setup.setRunning(true)
  const echo = await echoPage()
  return {
    state,
    ask: () => fetchThrough({ protocol: 'http', port }, `http://localhost:${echo}/`),
    // Opens a tunnel and waits for the core's reply, so the connection is established before a
    // test changes anything.
    keepOpen: async () => {
      const client = connect(port, '127.0.0.1').on('error', () => {}) // The core resets the connection.
      onTestFinished(() => void client.destroy())
      client.write(`CONNECT localhost:${echo} HTTP/1.1\r\n\r\n`)
      await once(client, 'data')
      return client
    },
    /** Settles when the host has sent its calls for the closed page. */
    standIn: async () => {
      await nextTurn()
      await device.channels.call(serviceChannel, 'init')
    },
    /** Opens a page that is closed during its launch, before it has set the core up. */
    openBriefly: async () => {
      const state = createState(await readStored(device))
      // Only starts the core and leaves its setup undone, which is the state a page leaves behind
      // when it is closed this early.
      await state.notifier(coreActionProvider).startCore()
      state.dispose()
    },
    /** Opens the next page, which can be closed too. */
    openPage: async () => {
      const page = deviceOfPage(device)
      const app = await machine.open({ reloading: page.device })
      app.state.read(appStateManagerProvider)
      const { signal } = new AbortController()
      // The signal given here never fires by itself. The wrapper joins it with the page's own, so
      // the subscription lasts exactly as long as the page.
      page.device.channels.follow(serviceChannel, () => {}, signal).catch(() => {})
      return { ...page, ...app }
    },
  }
}

/**
 * One setting that decides whether requests pass. A test changes it with choose on one page and
 * reads it with fails on the next, which tells whether the change was stored.
 */
interface Choice {
  /** Changes the setting so that requests fail, or work again. */
  choose: (state: StateContainer, fails: boolean) => unknown
  fails: (state: StateContainer) => boolean
  /**
   * Whether connections opened before the change have to be closed by it.
   */
  endsConnections: boolean
}

const choices: [string, (deadPort: number) => Choice][] = [
  [
    'mode',
    () => ({
      // Works only because the test has set GLOBAL to the broken line before: "global" then fails,
      // while "rule" passes.
      choose: (state, fails) =>
        state.notifier(modeActionProvider).changeMode(fails ? 'global' : 'rule'),
      fails: (state) => state.read(patchClashConfigProvider).mode === 'global',
      endsConnections: false,
    }),
  ],
  [
    'line',
    () => ({
      choose: (state, fails) =>
        state
          .notifier(proxiesActionProvider)
          .changeProxyDebounce('GLOBAL', fails ? 'Toronto' : 'Osaka'),
      fails: (state) => state.read(selectedMapProvider).get('GLOBAL') === 'Toronto',
      endsConnections: true,
    }),
  ],
  [
    'exit',
    (port) => ({
      // The port is a free one on which nothing listens, so an enabled exit makes requests fail.
      // Saving may be cut off with the page, hence the ignored error.
      choose: (state, enabled) =>
        state
          .notifier(socks5ChainProvider)
          .save(ann, { ...Socks5ChainConfig.defaults, enabled, host: '127.0.0.1', port })
          .catch(() => {}),
      fails: (state) => state.notifier(socks5ChainProvider).value?.enabled === true,
      endsConnections: true,
    }),
  ],
]

test.for(choices)(
  'whenever a page goes that changes the %s, the core does what is stored, or nothing passes',
  async ([name, prepare]) => {
    const { state, ask, keepOpen, openPage, standIn } = await connected()
    const choice = prepare(await freePort())
    // A broken line makes the two modes distinguishable.
    if (name === 'mode')
      await state.notifier(proxiesActionProvider).changeProxy('GLOBAL', 'Toronto')
    const answerOf = (state: StateContainer) => (choice.fails(state) ? fails : works)

    let page = await openPage()
    // Round 1 cuts the page off after its first write, round 2 after its second, and so on. The
    // loop ends with the first round in which the change is complete before the cut.
    for (let writes = 1, isOver = false; !isOver; writes++) {
      const former = answerOf(page.state)
      // Each round chooses the opposite of what is in force. If requests fail at first, round 1
      // chooses the working setting; had that been stored, round 2 would choose the failing one.
      const chosen = former === works ? fails : works
      expect(await ask()).toBe(former)
      // A tunnel needs a working route, so closing is only tested on the way from working to
      // failing.
      const open = former === works && choice.endsConnections ? await keepOpen() : undefined
      page.leaveAfter(writes)
      // Not awaited, since the page may go before the change has settled.
      void choice.choose(page.state, chosen === fails)
      // A planned call that still contains "close" means that the change is under way, even if
      // requests are already answered as chosen.
      const calls = () => JSON.stringify(page.state.read(callsWithoutPageProvider))
      const isDone = async () => !calls().includes('close') && (await ask()) === chosen
      await expect.poll(async () => page.isGone() || (await isDone())).toBe(true)

      // Has to be read before leave, after which isGone is true in any case and the loop would not
      // end.
      isOver = !page.isGone()
      page.leave()
      await standIn()
      // Asked before the next page opens, so the answers show what the host and the core do by
      // themselves. Asking twice catches a state that does not last.
      const answers = [await ask(), await ask()]
      page = await openPage()
      const stored = answerOf(page.state)
      const moment = `after ${writes} writes`
      // A completed change must be in force both times. After a cut, the core either follows the
      // stored setting or blocks everything, both times; a mixture fails, and so does the answer
      // of a setting that was not stored.
      expect(
        isOver
          ? [[chosen, chosen]]
          : [
              [stored, stored],
              [held, held],
            ],
        moment,
      ) //
        .toContainEqual(answers)
      // Blocking is only allowed without a page: the next one has to bring the stored setting into
      // force.
      expect(await ask(), moment).toBe(stored)
      // If the change was stored, the tunnel over the former route must not stay open.
      if (open && stored === chosen)
        await expect.poll(() => open.closed, { message: moment }).toBe(true)
    }
  },
)

test('settings that require a restart of the connection apply once the page is closed', async () => {
  const { ask, keepOpen, openPage } = await connected()
  const page = await openPage()
  const open = await keepOpen()
  const { notifier } = page.state
  // Both changes need a restart. While the page is open, requests pass and the tunnel stays, so
  // nothing restarts yet; the closing tunnel after leave is the sign that it happens then.
  notifier(vpnSettingProvider).update((vpn) => ({ ...vpn, ipv6: !vpn.ipv6 }))
  notifier(networkSettingProvider).update((network) => ({ ...network, bypassPrivateRoute: false }))
  expect(await ask()).toBe(works)
  expect(open.closed).toBe(false)
  page.leave()
  await expect.poll(() => open.closed).toBe(true)
  // During the restart, requests may be refused. Turning the error into text lets the poll go on.
  await expect.poll(() => ask().catch(String)).toBe(works)
})

test('whenever a page goes that restarts the connection, it goes on', async () => {
  const { ask, openPage, standIn } = await connected()
  for (let writes = 1, isOver = false; !isOver; writes++) {
    const page = await openPage()
    const { notifier } = page.state
    // Flipping the value gives every round a real change to apply.
    notifier(vpnSettingProvider).update((vpn) => ({ ...vpn, ipv6: !vpn.ipv6 }))
    page.leaveAfter(writes)
    // An error is expected once the page is gone; any other one fails the test.
    await page.setup.restartVpn().catch((error) => {
      if (!page.isGone()) throw error
    })
    isOver = !page.isGone()
    page.leave()
    await standIn()
    expect(await ask().catch(String), `after ${writes} writes`).toBe(works)
  }
})

test('whenever a page goes that brings the core back, the connection goes on', async () => {
  const { ask, openPage } = await connected()
  // Only this clock is faked, so the timers that polling relies on keep running.
  fakeTimers({ toFake: ['performance'] })
  for (let writes = 1, isOver = false; !isOver; writes += 2) {
    // After another crash within a minute, the restart of the core would wait.
    vi.advanceTimersByTime(60_000)
    const page = await openPage()
    // Creates the part of the page that reacts to events of the core.
    page.state.read(coreEventsProvider)
    const { data } = await page.device.system.directories()
    const { listen, read } = page.state
    // Listens before the core is killed, so that the change of its status cannot be missed.
    const crash = new Promise((resolve) => listen(coreStatusProvider, resolve))
    page.leaveAfter(writes)
    killCore(data)
    await crash
    const isBack = () => read(runningVpnOptionsProvider) !== null
    await expect.poll(() => page.isGone() || isBack()).toBe(true)
    // Read before leave for the same reason as in the loops above: afterwards the page counts as
    // gone.
    isOver = !page.isGone()
    page.leave()
    await expect.poll(() => ask().catch(String), { message: `after ${writes} writes` }).toBe(works)
  }
})

test('the next page sets a closed core up again, also when another was closed during its launch', async () => {
  const { ask, openBriefly, openPage, standIn } = await connected()
  const page = await openPage()
  const settings = page.state.notifier(patchClashConfigProvider)
  // A change the core has not been given yet when the page goes, so until a page sets it up again,
  // it answers 403.
  settings.update((config) => ({ ...config, globalUa: 'Browser/1' }))
  page.leave()
  await standIn()
  expect(await ask()).toBe(held)
  // This page starts the core but does not set it up. The next one must not mistake that for a
  // finished setup, or requests would stay blocked.
  await openBriefly()
  await openPage()
  expect(await ask()).toBe(works)
})
