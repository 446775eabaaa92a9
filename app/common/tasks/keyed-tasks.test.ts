/*
 * Checks on a fake clock when `Debouncer` and `Throttler` run a task, drop it or log its failure.
 * Tests move the time by hand, so the limits are exact to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watchWarnings } from '../log/testing/watch-warnings.ts'
import { Debouncer, Throttler } from './keyed-tasks.ts'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('a debounced task runs once, after the last call of its key', () => {
  const debouncer = new Debouncer()
  const ran: string[] = []
  for (const name of ['first', 'second', 'third']) {
    debouncer.call(['changeProxy', 'Asia'], () => ran.push(name))
    vi.advanceTimersByTime(100)
  }
  debouncer.call(['changeProxy', 'Europe'], () => ran.push('other group'))
  debouncer.call('suspend', () => ran.push('cancelled'))
  debouncer.cancel('suspend')

  // The clock stands at 300 and the third call came at 200, so with the default delay of 600 its
  // task is due at 800. These 499 ms lead to 799. The other group, called at 300, is due at 900.
  vi.advanceTimersByTime(499)
  expect(ran).toEqual([])
  vi.advanceTimersByTime(1)
  expect(ran).toEqual(['third'])
  vi.advanceTimersByTime(5000)
  expect(ran).toEqual(['third', 'other group'])
})

test('a throttled task runs at once and is dropped for the next 3 seconds', () => {
  const throttler = new Throttler()
  const task = vi.fn()
  expect(throttler.call('coreErrorNotifier', task)).toBe(false)
  vi.advanceTimersByTime(2999)
  // The dropped call doesn't prolong the quiet time, which ends 3000 ms after the call that ran.
  expect(throttler.call('coreErrorNotifier', task)).toBe(true)
  vi.advanceTimersByTime(1)
  expect(throttler.call('coreErrorNotifier', task)).toBe(false)
  expect(task).toHaveBeenCalledTimes(2)
})

test('a failed task goes to the log', async () => {
  const warnings = watchWarnings()
  new Throttler().call('suspend', () => Promise.reject(new Error('no core')))
  await vi.runAllTimersAsync()
  expect(warnings).toEqual([
    expect.stringContaining('Scheduled task suspend failed: Error: no core, Error: no core\n'),
  ])
})
