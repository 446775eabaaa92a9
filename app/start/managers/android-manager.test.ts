/*
 * Runs the manager in a test container and checks which changes of state reach the VPN service,
 * the preferences and the app plugin. Reading the provider is what builds the manager and starts
 * its listeners, so the moment of that read matters in both tests.
 */
import { expect, test, vi } from 'vitest'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { currentProfileProvider } from '../../profiles/current-profile.ts'
import { normalProfile, type Profile } from '../../profiles/profile.ts'
import { override } from '../../state/container/container.ts'
import { hold } from '../../state/container/provide.ts'
import { serviceProvider } from '../../state/core.ts'
import { type App, appProvider } from '../../state/machine/app-plugin.ts'
import { preferencesProvider } from '../../state/machine/preferences.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { testContainer } from '../../state/testing/test-container.ts'
import { androidManagerProvider } from './android-manager.ts'

test('the VPN service is told what it shows, and finds all of it stored a second later', async () => {
  fakeTimers()
  // Takes the place of the current profile, so that the test can change it directly.
  const profile = hold<Profile | null>(null)
  const state = await testContainer([override(currentProfileProvider, profile)])
  state.read(androidManagerProvider)
  const tell = vi.spyOn(state.read(serviceProvider), 'syncState')
  const store = vi.spyOn(state.read(preferencesProvider), 'saveShareState').mockResolvedValue(true)
  // Each call gives a profile with the same label. Only the chosen line differs, and it ends up in
  // the setup parameters.
  const select = (proxyName: string) =>
    state.notifier(profile).set({
      ...normalProfile({ label: 'Home' }),
      selectedMap: new Map([['Lines', proxyName]]),
    })

  select('Tokyo')
  select('Osaka')
  // The first choice also changes the profile name from nothing to "Home", which the service must
  // know. The second changes only the setup parameters.
  expect(tell, 'a line is no news for it').toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(1000)
  // The second choice replaced the save that was waiting, so there is one call, and it holds
  // "Osaka".
  expect(store.mock.calls).toMatchObject([
    [{ currentProfileName: 'Home', setupParams: { 'selected-map': { Lines: 'Osaka' } } }],
  ])
})

test('a phone leaves the app out of its recent tasks while the settings say so', async () => {
  const hideFromRecentTasks = vi.fn<App['hideFromRecentTasks']>().mockResolvedValue()
  const state = await testContainer([
    override(appProvider, { hideFromRecentTasks } as Partial<App> as App),
  ])
  const settings = state.notifier(appSettingProvider)
  // Set before the manager exists, so the first call below shows that it applies the setting it
  // finds at its start.
  settings.update((setting) => ({ ...setting, hidden: true }))
  state.read(androidManagerProvider)
  // Changes the settings but not the hidden flag, so it must not lead to a call.
  settings.update((setting) => ({ ...setting, autoRun: true }))
  settings.update((setting) => ({ ...setting, hidden: false }))
  expect(hideFromRecentTasks.mock.calls).toEqual([[true], [false]])
})
