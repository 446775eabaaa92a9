/*
 * Runs `CoreLib` against a test core. The first test sends real HTTP requests through the proxy
 * port, and lets a second container take over and stop the connection that the first one opened.
 * The second test covers both ends of the lifecycle: a connection without a core, and a start
 * after `close`.
 */
import { expect, test } from 'vitest'
import { echoPage, fetchThrough, freePort } from '../../host/core/testing/test-core.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { coreControllerProvider, serviceProvider } from '../state/core.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { setUpCore } from '../state/testing/container-with-core.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { coreLibProvider } from './core-lib.ts'

const withoutProfile = override(currentProfileProvider, null)

test('the connection carries traffic from start to stop, also when the page is another', async () => {
  const page = await echoPage()
  const port = await freePort()
  // The request passes through the core's port, so its answer or failure shows whether the port
  // carries traffic.
  const ask = () => fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${page}/`)
  const first = await testContainer([withoutProfile])
  const lib = first.notifier(coreLibProvider)
  expect(await lib.start()).toEqual({ outcome: 'applied' })
  // The first call has set `#isConnected`, so this one returns before it reaches the service.
  expect(await lib.start()).toEqual({ outcome: 'coalesced' })
  const [device, appPath] = [first.read(deviceProvider), first.read(appPathProvider)]
  await first.read(coreControllerProvider).init(0)
  // The core needs this configuration before the listener starts, because it names the port. The
  // only rule sends all traffic out directly, so no proxy server is needed.
  await setUpCore(first, { 'mixed-port': port, rules: ['MATCH,DIRECT'] })
  await lib.startListener()
  expect(await ask()).toBe('GET / ')

  // Like another page on the same device: its own `CoreLib` begins unconnected, so `start` is
  // "applied" and not "coalesced", although the core already runs.
  const second = new StateContainer([
    override(deviceProvider, device),
    override(appPathProvider, appPath),
    withoutProfile,
  ])
  expect(await second.notifier(coreLibProvider).start()).toEqual({ outcome: 'applied' })
  // `null` would fail this comparison, so it also shows that the service still counts the
  // connection as running.
  expect(await second.read(serviceProvider).getRunTime()).toBeLessThan(performance.now())
  await second.notifier(coreLibProvider).stopListener()
  await expect(ask()).rejects.toThrow('ECONNREFUSED')
  expect(await second.read(serviceProvider).getRunTime()).toBeNull()
})

test('without a core no connection starts, and after the end no core', async () => {
  const container = await testContainer([withoutProfile])
  const lib = container.notifier(coreLibProvider)
  // The service's refusal is what reaches the caller, not the core's silence.
  await expect(lib.startListener()).rejects.toMatchObject({ code: 'service_refused' })
  // Both calls await one shutdown, and its promise stays set, which makes the later `start` throw.
  await Promise.all([lib.close(), lib.close()])
  await expect(lib.start()).rejects.toThrow('Core lifecycle is closed')
})
