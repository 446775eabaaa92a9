/*
 * Sends core and service events through a fake channel and checks what the app's state and banners
 * make of them. `listeningApp` replaces the device's channels, so that the test holds the callback
 * which `CoreEvents` hands over, and `say` and `stop` call it directly. Effects are read back from
 * the same container's providers, from the `showBanner` mock or from spies on the actions. Time is
 * fake, so a wait of a minute passes by advancing the timers.
 */
import { expect, test, vi } from 'vitest'
import type { ChannelEvent } from '../../../device/channels.ts'
import type { CoreEvent } from '../../../device/core-protocol.ts'
import type { Device } from '../../../device/device.ts'
import { testDevice } from '../../../host/testing/test-device.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import {
  dnsQueriesProvider,
  dnsQueryCountProvider,
  requestCountProvider,
  requestsProvider,
} from '../../connection/requests.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { type Dialogs, dialogsProvider } from '../../elements/messages/dialogs.ts'
import { proxiesActionProvider } from '../../lines/proxies-action.ts'
import { startTimeProvider } from '../../state/connection.ts'
import { override } from '../../state/container/container.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { logsProvider } from '../../state/logs.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { coreEventsProvider } from './core-events.ts'

/** Opens an app with a fake core, whose events the test sends. */
async function listeningApp() {
  // Comes before the container is made, so that the timers behind debounced and throttled calls
  // are fake from the start.
  fakeTimers()
  const device = testDevice()
  let tell: (event: ChannelEvent) => void = () => {}
  const channels: Device['channels'] = {
    ...device.channels,
    // Keeps the callback instead of subscribing to anything. The promise never settles, so the
    // channel seems to stay open for the whole test.
    follow: (_channel, onEvent) => {
      tell = onEvent
      return new Promise(() => {})
    },
  }
  const showBanner = vi.fn<Dialogs['showBanner']>()
  const state = await testContainer([
    override(deviceProvider, { ...device, channels }),
    override(dialogsProvider, { showBanner } as Partial<Dialogs> as Dialogs),
  ])
  // Reading the provider builds the notifier, and that subscribes. Until then `tell` is the empty
  // function, and events would vanish.
  state.read(coreEventsProvider)
  const say = (event: CoreEvent) => tell({ method: 'event', argument: event })
  return { state, say, stop: () => tell({ method: 'stopped' }), showBanner }
}

/**
 * `as const` makes `chains` a readonly tuple, so the tests spread this object and give `chains` a
 * fresh array.
 */
const connection = {
  id: '1',
  upload: 0,
  download: 0,
  start: '2024-05-01T13:45:09Z',
  metadata: {
    network: 'tcp',
    sourceIP: '127.0.0.1',
    sourcePort: '1',
    destinationIP: '',
    destinationPort: '443',
    host: 'shop.test',
  },
  chains: ['Tokyo'],
  rule: 'MATCH',
  rulePayload: '',
} as const

test('what the core carries and looks up is listed and counted', async () => {
  const { state, say } = await listeningApp()
  say({ type: 'request', data: { ...connection, chains: ['Tokyo'] } })
  say({ type: 'request', data: { ...connection, id: '2', chains: ['Tokyo'] } })
  // Traffic for id 1 renews its entry rather than adding one: its download goes from 0 to 99, id 2
  // keeps 0, and the count stays at 2.
  say({ type: 'requestTraffic', data: { ...connection, download: 99, chains: ['Tokyo'] } })
  const requests = state.read(requestsProvider).list
  expect(requests.map(({ id, download }) => [id, download])).toEqual([
    ['1', 99],
    ['2', 0],
  ])
  expect(state.read(requestCountProvider)).toBe(2)
  const look = { domain: 'shop.test', type: 'A', initiator: 'rule', upstream: 'system' } as const
  const found = { cached: false, answers: [], error: '', delay: 1, time: connection.start }
  say({ type: 'dns', data: { ...look, ...found } })
  // Compares just the four fields of `look`; the parsed query may hold more.
  expect(state.read(dnsQueriesProvider).list).toMatchObject([look])
  expect(state.read(dnsQueryCountProvider)).toBe(1)
})

test('errors and dialer loops are shown, one at a time', async () => {
  const { state, say, showBanner } = await listeningApp()
  // Both lines reach the log list, but the second falls into the throttle of the first, so only
  // 'No route' gets a banner. The loop has a throttle key of its own and is shown all the same.
  for (const Payload of ['No route', 'No route either'])
    say({ type: 'log', data: { LogLevel: 'error', Payload } })
  say({ type: 'dialerLoop', data: ['Tokyo', 'Osaka', 'Tokyo'] })
  expect(state.read(logsProvider).list).toHaveLength(2)
  expect(showBanner.mock.calls).toEqual([
    ['No route', { level: 'error' }],
    [expect.stringContaining('Osaka'), { level: 'warning' }],
  ])
})

test('a port that other devices can’t have is no longer offered to them', async () => {
  const { state, say, showBanner } = await listeningApp()
  // Starts from true, so that the false below can only come from the refusal.
  state.notifier(patchClashConfigProvider).update((config) => ({ ...config, allowLan: true }))
  say({ type: 'lanRefused', data: 7890 })
  expect(state.read(patchClashConfigProvider).allowLan).toBe(false)
  expect(showBanner).toHaveBeenCalledWith(expect.stringContaining('port 7890'), { level: 'error' })
})

test('groups are loaded again soon after a burst of delays, whatever takes longer', async () => {
  const { state, say } = await listeningApp()
  const update = vi.spyOn(state.notifier(proxiesActionProvider), 'updateGroups')
  // The delays come at 0, 500 and 1000 ms. Each one restarts the wait, so at 1500 ms, only 500 ms
  // after the last, nothing is loaded yet. Another 1000 ms brings the one update.
  for (const value of [40, 50, 60]) {
    say({ type: 'delay', data: { name: 'Tokyo', url: 'http://test', value } })
    await vi.advanceTimersByTimeAsync(500)
  }
  expect(update).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  expect(update).toHaveBeenCalledOnce()
})

test('a core that breaks down is started again with its connection, once a minute at most', async () => {
  const { state, say, showBanner } = await listeningApp()
  // 0 counts as started here, while null, set at the end, doesn't.
  state.notifier(startTimeProvider).set(0)
  const setup = state.notifier(setupActionProvider)
  // The mock leaves the core status alone, so it is still 'disconnected' when the delayed restart
  // checks it.
  const restart = vi.spyOn(setup, 'restartCore').mockResolvedValue(true)
  const crash = 'The core ended (SIGSEGV)'
  say({ type: 'crash', data: crash })
  expect(restart).toHaveBeenCalledOnce()
  // Each round's crash counts as repeated, so its restart waits: after 59,000 ms there are still
  // `times - 1` restarts, after 60,000 ms there are `times`. The crash of the second round comes a
  // full 60,000 ms after the one before, which is still not more than the limit.
  for (const times of [2, 3]) {
    say({ type: 'crash', data: crash })
    expect(state.read(coreStatusProvider)).toBe('disconnected')
    expect(showBanner).toHaveBeenLastCalledWith(crash, { level: 'error' })
    vi.advanceTimersByTime(59_000)
    expect(restart).toHaveBeenCalledTimes(times - 1)
    vi.advanceTimersByTime(1000)
    expect(restart).toHaveBeenCalledTimes(times)
  }
  say({ type: 'crash', data: crash })
  // The connection is given up during the wait, so the timer runs out without a restart and the
  // count stays at 3.
  state.notifier(startTimeProvider).set(null)
  vi.advanceTimersByTime(60_000)
  expect(restart, 'for nobody').toHaveBeenCalledTimes(3)
})

test('a connection that the system has ended is off, unless the core is just starting again', async () => {
  const { state, stop } = await listeningApp()
  const setRunning = vi.spyOn(state.notifier(setupActionProvider), 'setRunning')
  setRunning.mockResolvedValue(true)
  state.notifier(coreStatusProvider).set('connecting')
  stop()
  expect(setRunning).not.toHaveBeenCalled()
  state.notifier(coreStatusProvider).set('connected')
  stop()
  expect(setRunning).toHaveBeenCalledExactlyOnceWith(false)
})

test('an event that can’t be read costs no other', async () => {
  const { state, say } = await listeningApp()
  // 'soon' is no time, so parsing throws before anything is added. The error is caught for this
  // event alone, and the next one is listed as usual.
  say({ type: 'request', data: { ...connection, start: 'soon', chains: [] } })
  say({ type: 'request', data: { ...connection, chains: [] } })
  expect(state.read(requestsProvider).list).toHaveLength(1)
})
