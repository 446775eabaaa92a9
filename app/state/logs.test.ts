import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { commonPrint } from '../common/log/log.ts'
import { appLog } from '../core/reports/log.ts'
import { StateContainer } from './container/container.ts'
import { globalStateProvider } from './global-state.ts'
import { logsProvider } from './logs.ts'

let state: StateContainer
beforeEach(() => {
  vi.useFakeTimers()
  state = new StateContainer()
})
afterEach(() => {
  state.dispose()
  vi.useRealTimers()
})

const shown = () =>
  state.read(logsProvider).list.map(({ logLevel, payload }) => [logLevel, payload])

test("takes the app's own lines once the launch is over", () => {
  state.read(logsProvider)
  commonPrint.log('Starting')
  state.notifier(globalStateProvider).update((global) => ({ ...global, attached: true }))
  commonPrint.log('Slow', 'warning')
  expect(shown()).toEqual([['warning', '[APP] Slow']])
})

test('tells 5,000 lines of one second once a frame', () => {
  const frames = 50
  const heard = vi.fn<() => void>()
  const logs = state.notifier(logsProvider)
  state.listen(logsProvider, heard)
  for (let frame = 0; frame < frames; frame++) {
    for (let line = 0; line < 5000 / frames; line++) logs.add(appLog(`${frame} ${line}`))
    vi.advanceTimersByTime(1000 / frames)
  }
  expect(heard).toHaveBeenCalledTimes(frames)
  expect(shown()).toHaveLength(5000)
  expect(shown().at(-1)).toEqual(['info', '49 99'])
})
