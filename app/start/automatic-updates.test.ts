/*
 * Checks with fake timers that the periodic updates survive a failed round and stop with the
 * state.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { StateContainer } from '../state/container.ts'
import { automaticUpdatesProvider } from './automatic-updates.ts'
import { profilesActionProvider, resourcesActionProvider } from './rooms-to-come.ts'

test('goes on after a failure, until the app ends', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  vi.spyOn(console, 'warn').mockReturnValue()
  const state = new StateContainer()
  const profiles = vi.spyOn(state.notifier(profilesActionProvider), 'autoUpdateProfiles')
  const resources = vi.spyOn(state.notifier(resourcesActionProvider), 'autoUpdate')
  // Only the first call fails; the second reaches the real method again.
  profiles.mockRejectedValueOnce(new Error('No network'))

  state.read(automaticUpdatesProvider)
  // Covers two rounds of 20 minutes each. The async variant also lets promises settle between
  // timers, which the round after the rejection needs.
  await vi.advanceTimersByTimeAsync(2 * 1200_000)
  expect(profiles).toHaveBeenCalledTimes(2)
  // The resources are updated in the failed round too.
  expect(resources).toHaveBeenCalledTimes(2)
  state.dispose()
  // A timer left over here would keep the updates running after disposal.
  expect(vi.getTimerCount()).toBe(0)
})
