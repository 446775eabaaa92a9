/*
 * Checks how UpdatingKeys tells overlapping updates of one key apart by token, and how the core's
 * updates end without a stop, either on disconnection or by timeout. Each test gets a fresh
 * container, whose disposal also clears the timers that are left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import { watchWarnings } from '../common/log/testing/watch-warnings.ts'
import { StateContainer } from './container/container.ts'
import { coreStatusProvider } from './core-status.ts'
import { updatingKeysProvider } from './updating-keys.ts'

let state: StateContainer
beforeEach(() => {
  state = new StateContainer()
})
afterEach(() => state.dispose())

test('shows a resource as busy until its last update ends, or the core is gone that renews it', () => {
  const keys = state.notifier(updatingKeysProvider)
  const busy = () => [...state.read(updatingKeysProvider)]

  const [first, second] = [keys.start('profile_1'), keys.start('profile_1')]
  keys.stop('profile_1', first)
  // Repeating a spent token deletes nothing from the set, so the second update keeps the key busy.
  keys.stop('profile_1', first)
  expect(busy()).toEqual(['profile_1'])
  keys.stop('profile_1', second)
  expect(busy()).toEqual([])

  keys.start('script_1')
  const lost = keys.start('geo_resource_GEOIP', 'core')
  state.notifier(coreStatusProvider).set('disconnected')
  expect(busy()).toEqual(['script_1'])
  const next = keys.start('geo_resource_GEOIP', 'core')
  // The disconnection already dropped this token, so a late stop must not end the newer update.
  keys.stop('geo_resource_GEOIP', lost)
  expect(busy()).toEqual(['script_1', 'geo_resource_GEOIP'])
  keys.stop('geo_resource_GEOIP', next)
  expect(busy()).toEqual(['script_1'])
})

test('what the core never ends is given up after three minutes', async () => {
  fakeTimers()
  const warnings = watchWarnings()
  const keys = state.notifier(updatingKeysProvider)
  keys.start('script_1')
  keys.start('geo_resource_GEOIP', 'core')
  await vi.advanceTimersByTimeAsync(100_000)
  // A new start replaces the key's timer: 179,999 ms later the first update is 279,999 ms old, yet
  // the key stays until 180,000 ms after the second.
  keys.start('geo_resource_GEOIP', 'core')
  await vi.advanceTimersByTimeAsync(179_999)
  expect(keys.state).toContain('geo_resource_GEOIP')
  await vi.advanceTimersByTimeAsync(1)
  expect([...keys.state]).toEqual(['script_1'])
  expect(warnings.at(-1)).toContain('geo_resource_GEOIP')
})
