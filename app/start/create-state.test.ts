/*
 * Starts the whole app state on a test device, closes it and starts it again, to show what
 * survives. The device is the lasting part: its preferences, database, files and keys are shared
 * by the starts within a test, while the state container is new each time. The variable state
 * holds the current container, which restart() replaces and the hook after each test disposes of.
 * Failing writes are simulated by a device with other preferences or by a mocked table.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Device } from '../../device/device.ts'
import { testDevice } from '../../host/testing/test-device.ts'
import { dialogsProvider } from '../elements/messages/dialogs.ts'
import { platformConfigProvider } from '../platform/config/load.ts'
import { normalProfile, path } from '../profiles/profile.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { profilesTable, queryProfiles } from '../profiles/profiles-table.ts'
import type { StateContainer } from '../state/container/container.ts'
import { databaseProvider } from '../state/machine/database.ts'
import { appPathProvider } from '../state/machine/device.ts'
import { currentProfileIdProvider, patchClashConfigProvider } from '../state/settings.ts'
import { storeActionProvider } from '../state/store-action.ts'
import { createState } from './create-state.ts'
import { clearAppData } from './failure/clear-app-data.ts'
import { bootGuardProvider } from './launch/crash-guard.ts'
import { readStored } from './stored.ts'

let state: StateContainer
afterEach(() => state.dispose())

/** Closes the app regularly, and starts it again. */
async function restart(device: Device): Promise<void> {
  // Has to come before the disposal, while the guard can still be read. Without the mark, the next
  // start would count this one as failed and might leave things out.
  await state.read(bootGuardProvider).markClosed()
  state.dispose()
  state = createState(await readStored(device))
}

test('finds all as it was left, until the person clears it', async () => {
  const device = testDevice()
  state = createState(await readStored(device))
  // Has its order from the outset, so it can be compared as a whole after the restart.
  const home = { ...normalProfile({ label: 'Home' }), order: 0 }
  state.notifier(profilesProvider).put(home)
  const stored = () => state.read(databaseProvider).get(queryProfiles())
  // The profile reaches the database some time after put() returns, so the test waits for its row
  // before it goes on.
  await expect.poll(stored).toHaveLength(1)
  state.notifier(currentProfileIdProvider).set(home.id)
  state.notifier(patchClashConfigProvider).update((config) => ({
    ...config,
    externalController: 'open',
  }))
  // Awaited, so that the selected profile and the changed configuration are stored before the
  // restart reads them.
  await state.notifier(storeActionProvider).savePreferences()
  const file = path(home, state.read(appPathProvider))
  await device.files.write(file, 'proxies: []')

  await restart(device)
  expect(state.read(profilesProvider)).toEqual([home])
  expect(state.read(currentProfileIdProvider)).toBe(home.id)
  const { secret } = state.read(patchClashConfigProvider)
  expect(secret, 'of the controller that was opened').not.toBe('')

  await restart(device)
  // A secret made anew at each start would lock out a program that was given the earlier one.
  expect(state.read(patchClashConfigProvider).secret, 'is made once').toBe(secret)

  const appPath = state.read(appPathProvider)
  const folders = [appPath.providerCacheRootPath, appPath.downloadCachePath]
  for (const folder of folders) await device.files.makeDirectory(folder)
  const script = appPath.getScriptPath(`${home.id}`)
  // A clock that was years behind gives a negative id, and such files are the app's as well.
  const ofWrongClock = appPath.getProfilePath(`${-home.id}`)
  // Neither name fits the app's pattern: 20241231 has 8 digits where at least ten are required,
  // and the script doesn't end in .js.
  const own = [`${appPath.profilesPath}/20241231.yaml`, `${appPath.scriptsDirPath}/backup.sh`]
  for (const path of [script, ofWrongClock, ...own]) await device.files.write(path, '')
  await clearAppData(device)
  const all = [file, script, ofWrongClock, ...folders, ...own]
  // Gives one result for each path in the same order, so the index below leads back to the path.
  const left = await Promise.all(all.map((path) => device.files.stat(path)))
  expect(
    all.filter((_, index) => left[index]),
    'only the person’s own',
  ).toEqual(own)
  await restart(device)
  expect(state.read(profilesProvider)).toEqual([])
  expect(state.read(currentProfileIdProvider)).toBeNull()
})

test('starts again without the newer configuration of its service once it was cleared', async () => {
  const device = testDevice()
  const floor = 'torvane.platform.config.v1.torvane-production'
  // Records version 12 as already seen. The configuration that this start finds has version 11, so
  // it is refused as older until clearing the keys removes the record.
  await device.keys.write(floor, '{"version":12,"digest":""}')
  await expect(readStored(device)).rejects.toThrow('No current trusted platform configuration')
  await clearAppData(device)
  state = createState(await readStored(device))
  expect(state.read(platformConfigProvider).configVersion).toBe(11)
})

test('starts on a full disk, also for the first time, and catches up once there is room', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const device = testDevice()
  const refuse = () => Promise.reject(new Error('The disk is full'))
  // Reading still works here; just the three ways to change something fail.
  const preferences = { ...device.preferences, setText: refuse, setInteger: refuse, remove: refuse }
  state = createState(await readStored({ ...device, preferences }))
  await restart(device)
  // Puts the stored version back to 0, so the next start has upgrades to do.
  await device.preferences.setInteger('upgradeVersion', 0)
  await restart({ ...device, preferences })
  // The start went through without storing a new version, so the upgrades are still due and run at
  // the next start that can write.
  expect(await device.preferences.getInteger('upgradeVersion')).toBe(0)
  await restart(device)
  expect(await device.preferences.getInteger('upgradeVersion')).toBe(6)
})

test('a start that can’t number the profiles has them all the same, and tells of no lost change', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const device = testDevice()
  state = createState(await readStored(device))
  // Without an order, unlike the profile in the first test, so the next start has to number it and
  // write it back.
  const home = normalProfile({ label: 'Home' })
  state.notifier(profilesProvider).put(home)
  await expect.poll(() => state.read(databaseProvider).get(queryProfiles())).toHaveLength(1)
  // Fails just once, and is set before the restart because the numbering begins during the start.
  vi.spyOn(profilesTable, 'put').mockRejectedValueOnce(new Error('The disk is full'))
  await restart(device)
  const showBanner = vi.spyOn(state.read(dialogsProvider), 'showBanner')
  // Waits until the failure has been logged; checked earlier, the absence of a banner would prove
  // nothing.
  await expect.poll(() => String(warn.mock.calls)).toContain('The disk is full')
  expect(state.read(profilesProvider)).toEqual([home])
  expect(showBanner).not.toHaveBeenCalled()
})
