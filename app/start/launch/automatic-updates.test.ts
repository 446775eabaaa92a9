/*
 * Runs two rounds of updates in fake time, the first with a failing profile update, and checks
 * that neither the resources nor the next round are affected.
 */
import { expect, test, vi } from 'vitest'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { resourcesActionProvider } from '../../profiles/downloads/resources-action.ts'
import { profilesActionProvider } from '../../profiles/profiles-action.ts'
import { StateContainer } from '../../state/container/container.ts'
import { automaticUpdatesProvider } from './automatic-updates.ts'

test('goes on after a failure, until the app ends', async () => {
  fakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  const state = new StateContainer()
  const profiles = vi.spyOn(state.notifier(profilesActionProvider), 'autoUpdateProfiles')
  const resources = vi.spyOn(state.notifier(resourcesActionProvider), 'autoUpdate')
  profiles.mockResolvedValue().mockRejectedValueOnce(new Error('No network'))
  resources.mockResolvedValue()

  state.read(automaticUpdatesProvider)
  // The asynchronous variant lets the updates of the first round settle, so that the second timer
  // is set in time to fire.
  await vi.advanceTimersByTimeAsync(2 * 1200_000)
  expect(profiles).toHaveBeenCalledTimes(2)
  expect(resources).toHaveBeenCalledTimes(2)
  state.dispose()
  // The second round has set another timer, which disposal must have cleared.
  expect(vi.getTimerCount()).toBe(0)
})
