/*
 * Checks when changed settings are saved: after a pause of 600 ms, or at once when the page is
 * hidden. The save itself is replaced by a spy and the timeouts are moved by hand, so each test
 * decides both the time and the outcome of a save.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { preparePasswords } from '../../common/machine/stored-password.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { Config } from '../../settings/config.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { preferencesProvider } from '../../state/machine/preferences.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { appStateManagerProvider } from './app-state-manager.ts'

beforeEach(() => {
  // Only timeouts are faked. Promises and other clocks go on as usual, so the awaited preparation
  // can finish.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
})

test('saves what a person changes, once they pause or leave', async () => {
  const state = await testContainer()
  await preparePasswords(state.read(deviceProvider).system)
  const save = vi.spyOn(state.read(preferencesProvider), 'saveConfig').mockResolvedValue(true)
  // Lists the locale of each save so far, which checks the number, order and content of the saves
  // together.
  const savedLocales = () =>
    save.mock.calls.map(([config]) => Config.fromJson(config).appSettingProps.locale)
  state.read(appStateManagerProvider)
  const choose = (locale: string) =>
    state.notifier(appSettingProvider).update((setting) => ({ ...setting, locale }))

  choose('fr')
  await vi.advanceTimersByTimeAsync(500)
  choose('ja')
  // The second choice, at 500 ms, began the pause anew, so the save is due at 1100 ms. This stops
  // at 1099, and the next millisecond brings a single save with "ja".
  await vi.advanceTimersByTimeAsync(599)
  expect(save).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(savedLocales()).toEqual(['ja'])

  // Makes a new settings object with the same content, which must not count as a change.
  choose('ja')
  state.notifier(appVisibleProvider).set(false)
  expect(savedLocales(), 'nothing has changed').toEqual(['ja'])
  state.notifier(appVisibleProvider).set(true)
  choose('ko')
  state.notifier(appVisibleProvider).set(false)
  // No timer has moved since the choice, so hiding the page has started this save in the same
  // turn.
  expect(savedLocales()).toEqual(['ja', 'ko'])
  // Lets the pause of the last choice run out, to show that it doesn't save "ko" a second time.
  await vi.advanceTimersByTimeAsync(600)
  expect(savedLocales()).toEqual(['ja', 'ko'])
})

test('tells the person of a setting that could not be saved, and tries it again when they leave', async () => {
  const state = await testContainer()
  await preparePasswords(state.read(deviceProvider).system)
  const save = vi.spyOn(state.read(preferencesProvider), 'saveConfig').mockResolvedValue(true)
  const tell = vi.spyOn(state.read(dialogsProvider), 'showBanner').mockReturnValue()
  state.read(appStateManagerProvider)
  // Applies to the next save only, and reports the failure as false rather than by rejecting.
  // Later saves succeed again.
  save.mockResolvedValueOnce(false)
  state.notifier(appSettingProvider).update((setting) => ({ ...setting, locale: 'fr' }))
  await vi.advanceTimersByTimeAsync(600)
  expect(tell.mock.calls).toEqual([
    [expect.stringContaining('could not be saved'), { level: 'error' }],
  ])
  // Nothing has changed since the failure, so a second save shows that the setting still counted
  // as unsaved.
  state.notifier(appVisibleProvider).set(false)
  expect(save).toHaveBeenCalledTimes(2)
})
