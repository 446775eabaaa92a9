/*
 * Tests how the runner reports a failed task and how long it keeps a view busy. The dialogs are
 * replaced by two functions that pass what they are told to a mock, so that a test can compare it
 * exactly. Time is faked, and the tests move it forward themselves.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MessageException } from '../../common/exceptions.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { loadingProvider } from '../../state/view/loading.ts'
import { type Dialogs, dialogsProvider } from './dialogs.ts'
import { taskRunnerProvider } from './task-runner.ts'

let state: StateContainer
const told = vi.fn<(...what: unknown[]) => void>()
beforeEach(() => {
  vi.useFakeTimers()
  told.mockClear()
  const dialogs: Partial<Dialogs> = {
    showBanner: (text, { level } = {}) => told('banner', level, text),
    async showAlert(text, { title }) {
      told('alert', title, text)
      return true
    },
  }
  state = new StateContainer([override(dialogsProvider, dialogs as Dialogs)])
})
afterEach(() => {
  state.dispose()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const fail = () => {
  throw new MessageException('No line')
}

// Each row has the options, the start of the log entry and what the person is told. Without a
// title, the log entry has no prefix and an alert falls back to the title Tip.
test.each([
  [{}, '[APP] No line, ', ['banner', 'error', 'No line']],
  [{ title: 'Connect', silence: false }, '[APP] Connect ===> ', ['alert', 'Connect', 'No line']],
  [{ silence: false }, '[APP] No line, ', ['alert', 'Tip', 'No line']],
])('tells and logs a failure, and gives no result: %j', async (options, line, message) => {
  const log = vi.spyOn(console, 'warn').mockReturnValue()
  const runner = state.notifier(taskRunnerProvider)
  // A task that succeeds comes first, to show that its result is passed on and nothing is told.
  expect(await runner.safeRun(() => 5, options)).toBe(5)
  expect(told).not.toHaveBeenCalled()
  expect(await runner.safeRun(fail, options)).toBeUndefined()
  expect(told.mock.calls).toEqual([message])
  expect(log.mock.calls).toEqual([[expect.stringContaining(line)]])
})

test('shows a view as busy for a second at least, and until its last task has ended', async () => {
  const runner = state.notifier(taskRunnerProvider)
  const busy = () => state.read(loadingProvider('access'))
  // The task ends at once and so does this wait, but the view stays busy for the rest of the
  // second.
  await runner.loadingRun(() => {}, 'access')
  await vi.advanceTimersByTimeAsync(999)
  expect(busy()).toBe(true)
  // Starts at 999 ms and ends at 3999 ms. The first task's second is over at 1000 ms, which must
  // not end the busy state while this task runs.
  const long = runner.loadingRun(
    () => new Promise((resolve) => setTimeout(resolve, 3000)),
    'access',
  )
  await vi.advanceTimersByTimeAsync(2999)
  expect(busy()).toBe(true)
  await vi.advanceTimersByTimeAsync(1)
  await long
  expect(busy()).toBe(false)
})
