/*
 * Checks how delay tests are limited, cancelled, given up and started automatically, by calling
 * the action in a state container. In the first three tests the core sends its requests to a local
 * server that holds every response, so the test decides when one is answered. The last test mocks
 * the core's `testDelay` instead and looks at which reloads of the groups lead to tests. Pending
 * tests and delays are read from published state, which can lag behind the tests by 300 ms.
 */
import type { ServerResponse } from 'node:http'
import { afterEach, expect, test, vi } from 'vitest'
import { testServer } from '../../../host/testing/test-server.ts'
import { waitTimeoutMs } from '../../../tools/testing/wait-timeout.ts'
import { groupOf } from '../../core/groups/testing/group-of.ts'
import { override } from '../../state/container/container.ts'
import { coreHandlerProvider, serviceProvider } from '../../state/core.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { containerWithCore, setUpCore } from '../../state/testing/container-with-core.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { groupsProvider } from '../groups.ts'
import { delayTestActionProvider } from './delay-test-action.ts'
import { delayTestingGroupsProvider } from './delay-testing-groups.ts'
import { delayDataSourceProvider } from './delays.ts'
import { pendingDelayTestsProvider } from './pending-delay-tests.ts'
import { sortNumProvider } from './sorting.ts'

afterEach(() => vi.restoreAllMocks())

const group = (names: string[], testUrl = 'http://page.test') => groupOf('Main', names, { testUrl })

const hundred = Array.from({ length: 100 }, (_, index) => `Line ${index}`)

/** An app whose core has a hundred lines. The test decides when their delay tests are answered. */
async function open() {
  // Responses stay open here until a test ends them, so its length is the number of unanswered
  // requests.
  const asked: ServerResponse[] = []
  const url = `http://127.0.0.1:${await testServer((_, response) => asked.push(response))}/`
  const state = await containerWithCore([override(groupsProvider, [group(hundred, url)])])
  state.notifier(appSettingProvider).update((all) => ({ ...all, delayTestTimeout: waitTimeoutMs }))
  const proxies = hundred.map((name) => ({ name, type: 'direct' }))
  await setUpCore(state, { proxies })
  return {
    state,
    asked,
    actions: state.notifier(delayTestActionProvider),
    delays: () => state.read(delayDataSourceProvider).get(url) ?? new Map(),
    /** How many tests are running, and how many wait. */
    pending: () => {
      const phases = [...state.read(pendingDelayTestsProvider).values()]
      const running = phases.filter((phase) => phase === 'running').length
      return [running, phases.length - running]
    },
  }
}

test('tests 32 lines at once, whichever answers first', async () => {
  const { state, asked, actions, delays, pending } = await open()
  const tested = actions.delayTestPageGroup('Main')
  // The first batch is published before the action first waits, so the counts can be read right
  // after the call.
  expect(pending()).toEqual([32, 68])
  // The group is still marked as being tested, so this call returns at once and queues nothing.
  await actions.delayTestPageGroup('Main')
  let most = 0
  for (let answered = 0; answered < hundred.length; answered++) {
    // With 68 answered, 32 lines are left and all are open; with 69 answered, only 31 can be.
    const isFull = () => asked.length === Math.min(32, hundred.length - answered)
    await vi.waitUntil(isFull, { timeout: waitTimeoutMs, interval: 1 })
    most = Math.max(most, asked.length)
    // Ends the newest request first, so answers come in a different order than the requests.
    asked.pop()?.end()
  }
  await tested
  expect(most).toBe(32)
  expect(new Set(delays().keys())).toEqual(new Set(hundred))
  expect(pending()).toEqual([0, 0])
  // Only the first call ran tests, so the lists are sorted again once.
  expect(state.read(sortNumProvider)).toBe(1)
})

test('starts no test and takes no answer after the tests were cancelled', async () => {
  const { state, asked, actions, delays, pending } = await open()
  const tested = actions.delayTestPageGroup('Main')
  await vi.waitUntil(() => asked.length === 32, { timeout: waitTimeoutMs })
  actions.cancelDelayTests()
  // Resolves although 32 requests are still open, since cancelling ends the run without waiting
  // for them.
  await tested
  expect(pending()).toEqual([0, 0])
  expect(state.read(delayTestingGroupsProvider)).toEqual(new Set())
  for (const response of asked) response.end()
  // Works as a marker: once this delay is published, a late answer stored before it would show up
  // too. The size of 1 counts URLs.
  actions.setDelay({ name: 'Line 0', url: 'http://other.test', value: 5 })
  await expect.poll(() => state.read(delayDataSourceProvider).size).toBe(1)
  expect(delays().size).toBe(0)
  expect(asked).toHaveLength(32)
})

test('gives up the tests that have not begun when the core has ended', async () => {
  const { state, asked, actions, delays, pending } = await open()
  vi.spyOn(console, 'debug').mockReturnValue()
  const tested = actions.delayTestPageGroup('Main')
  await vi.waitUntil(() => asked.length === 32, { timeout: waitTimeoutMs })
  await state.read(serviceProvider).shutdown()
  await tested
  // One message for each running test that failed. The 68 queued ones see that the run is over and
  // return before they reach the core.
  expect(console.debug).toHaveBeenCalledTimes(32)
  expect(pending()).toEqual([0, 0])
  expect(delays().size).toBe(0)
})

test('tests the lines of the main group by itself, once for each set of them', async () => {
  const state = await testContainer()
  const actions = state.notifier(delayTestActionProvider)
  const [groups, status] = [state.notifier(groupsProvider), state.notifier(coreStatusProvider)]
  const answers: (() => void)[] = []
  const core = vi.spyOn(state.read(coreHandlerProvider), 'testDelay')
  core.mockImplementation(
    ({ proxyName, testUrl }) =>
      new Promise((resolve) =>
        answers.push(() => resolve({ name: proxyName, url: testUrl, value: 5 })),
      ),
  )
  /** Reloads the groups with these lines, and returns the names of those that are then tested. */
  const reload = (...names: string[]) => {
    // Forgets earlier calls, so that the result holds only the tests that this reload started.
    core.mockClear()
    groups.set([group(names)])
    actions.testNewLines()
    return core.mock.calls.map(([{ proxyName }]) => proxyName)
  }
  const finish = async () => {
    for (const answer of answers.splice(0)) answer()
    await actions.lineTest
  }
  expect(reload('Tokyo', 'Osaka')).toEqual([])
  status.set('connected')
  expect(reload('Tokyo', 'Osaka')).toEqual(['Tokyo', 'Osaka'])
  // A test of the group is still running, so the new set is neither tested nor remembered. That is
  // why the same reload does start tests after `finish`.
  expect(reload('Tokyo', 'Kyoto')).toEqual([])
  await finish()
  expect(reload('Tokyo', 'Kyoto')).toEqual(['Tokyo', 'Kyoto'])
  await finish()
  // Names are sorted before they are compared, so another order counts as the same set.
  expect(reload('Kyoto', 'Tokyo')).toEqual([])
  // Losing the connection cancels the tests and forgets the tested set, so the same lines are
  // tested again.
  status.set('disconnected')
  status.set('connected')
  expect(reload('Kyoto', 'Tokyo')).toEqual(['Kyoto', 'Tokyo'])
})
