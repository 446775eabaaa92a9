/*
 * Runs whole launches on a test device, with the start of the core and the dialogs mocked, and
 * checks the state, the logged steps and the messages. Each `start` replaces the shared `state` by
 * one made from what the device has stored. Calling it again with the same device therefore acts
 * as the next launch, and calling it without `attach` as a launch that doesn't finish.
 */
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { appChannel } from '../../../device/channels.ts'
import type { Device } from '../../../device/device.ts'
import { temporaryFolder, testDevice } from '../../../host/testing/test-device.ts'
import { waitTimeoutMs } from '../../../tools/testing/wait-timeout.ts'
import { PlatformAccount } from '../../account/session/signed-in.ts'
import { coreActionProvider } from '../../connection/core-action.ts'
import { CoreLib } from '../../connection/core-lib.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { delayTestActionProvider } from '../../lines/delays/delay-test-action.ts'
import { resourcesActionProvider } from '../../profiles/downloads/resources-action.ts'
import { normalProfile } from '../../profiles/profile.ts'
import { profilesProvider } from '../../profiles/profiles.ts'
import { isStartProvider } from '../../state/connection.ts'
import type { StateContainer } from '../../state/container/container.ts'
import { serviceProvider } from '../../state/core.ts'
import { globalStateProvider, initProvider } from '../../state/global-state.ts'
import { currentProfileIdProvider, patchClashConfigProvider } from '../../state/settings.ts'
import { storeActionProvider } from '../../state/store-action.ts'
import { commonActionProvider } from '../../updates/common-action.tsx'
import { createState } from '../create-state.ts'
import { readStored } from '../stored.ts'
import { launchProvider } from './launch.ts'
import { currentLaunchStepProvider } from './launch-step.ts'

const log = vi.spyOn(console, 'info')
let state: StateContainer
beforeEach(() => {
  // The spy on the log lasts for the whole file, so its calls are removed here. Otherwise
  // `loggedSteps` would include the steps of earlier tests.
  log.mockReset().mockReturnValue()
  for (const level of ['debug', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
})
afterEach(() => state.dispose())

/** Starts the app with a core that is ready at once, and a person who confirms every dialog. */
async function start(device: Device) {
  // The former state ends before the device is read again, so two launches don't work on the same
  // data at once. The very first call has none to dispose of.
  state?.dispose()
  state = createState(await readStored(device))
  // These updates would continue after the test.
  vi.spyOn(state.notifier(resourcesActionProvider), 'autoUpdate').mockResolvedValue()
  vi.spyOn(state.notifier(commonActionProvider), 'autoCheckUpdate').mockResolvedValue(false)
  const told: unknown[] = []
  // Stands in for both kinds of dialog: it keeps the text for the test to check, and answers yes.
  const agree = async (text: unknown) => {
    told.push(text)
    return true
  }
  const dialogs = state.read(dialogsProvider)
  vi.spyOn(dialogs, 'showMessage').mockImplementation(agree)
  vi.spyOn(dialogs, 'showAlert').mockImplementation(agree)
  return {
    launch: state.notifier(launchProvider),
    startCore: vi.spyOn(state.notifier(coreActionProvider), 'startCore').mockResolvedValue(),
    told,
  }
}

/**
 * Takes `core` from a line such as `launch core took 12ms`. A line without a match gives an empty
 * array, which `flatMap` drops.
 */
const loggedSteps = () =>
  log.mock.calls.flatMap(([line]) => /launch (\w+) took \d+ms/.exec(String(line))?.[1] ?? [])

test('runs its steps once', async () => {
  const { launch, startCore } = await start(testDevice())
  // A mode other than `rule` is set first, so that the check below can tell that the launch has
  // changed it.
  state.notifier(patchClashConfigProvider).update((config) => ({ ...config, mode: 'direct' }))
  startCore.mockRejectedValueOnce(new Error('Out of memory'))
  await expect(launch.attach()).rejects.toThrow('Out of memory')
  // After a failure, both flags are false again, which lets the next `attach` start over.
  expect(state.read(globalStateProvider)).toMatchObject({ attaching: false, attached: false })
  expect(state.read(initProvider)).toBe(false)

  const again = launch.attach()
  // The flag is set before `attach` first waits, so it can be read right after the call.
  expect(state.read(globalStateProvider).attaching).toBe(true)
  await again
  expect(state.read(globalStateProvider)).toMatchObject({ attaching: false, attached: true })
  expect(state.read(initProvider)).toBe(true)
  expect(state.read(patchClashConfigProvider).mode).toBe('rule')
  // The failed attempt writes to the same log, so only the last four entries are compared.
  expect(loggedSteps().slice(-4)).toEqual(['core', 'account', 'setup', 'lineTest'])
  await launch.attach()
  // One call belongs to the failed attempt and one to the repeated one. The third `attach` finds
  // the app attached and doesn't start the core.
  expect(startCore).toHaveBeenCalledTimes(2)
})

test('a phone is given the shortcuts for under its icon, and a desktop is not', async () => {
  const device = testDevice()
  const call = vi.spyOn(device.channels, 'call')
  const offered = () => call.mock.calls.filter(([, method]) => method === 'initShortcuts')
  await (await start(device)).launch.attach()
  expect(offered()).toEqual([])

  // With an `sdkLevel` among its facts, the same device passes for a phone. The spy on `call`
  // stays in place, and the first launch has added nothing to the list.
  const facts = { ...(await device.system.deviceFacts()), sdkLevel: 34 }
  vi.spyOn(device.system, 'deviceFacts').mockResolvedValue(facts)
  await (await start(device)).launch.attach()
  const labels = { start: 'Start', stop: 'Stop', toggle: 'Toggle' }
  expect(offered()).toEqual([[appChannel, 'initShortcuts', labels]])
})

test('waits three seconds for the lines, and no longer', async () => {
  const { launch } = await start(testDevice())
  // This promise never settles, so only the time limit can end the wait.
  const lineTest = new Promise<void>(() => {})
  Object.assign(state.notifier(delayTestActionProvider), { lineTest })
  // Only the timeout functions are faked, which leaves everything else in the launch running at
  // its own pace.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const attached = launch.attach()
  // The clock is advanced only after the step has begun. Before that, the time limit isn't
  // running, and the 2999 ms would be counted from the wrong moment.
  await new Promise<void>((resolve) => {
    state.listen(currentLaunchStepProvider, (step) => step === 'lineTest' && resolve())
  })
  await vi.advanceTimersByTimeAsync(2999)
  expect(state.read(initProvider)).toBe(false)
  await vi.advanceTimersByTimeAsync(1)
  // The rest of the launch gets real timers again, since nothing advances the fake ones any more.
  vi.useRealTimers()
  await attached
  expect(state.read(initProvider)).toBe(true)
})

test('after launches that did not finish, tells what it leaves out', async () => {
  const device = testDevice()
  const home = { ...normalProfile({ label: 'Home' }), order: 0 }
  await start(device)
  state.notifier(profilesProvider).put(home)
  state.notifier(currentProfileIdProvider).set(home.id)
  // The profile and its selection have to be stored, because the next `start` knows only what the
  // device holds.
  await state.notifier(storeActionProvider).savePreferences()

  const launchOnce = async (isNewCore = false) => {
    // The state of the earlier page starts the service before it is replaced, so the new launch
    // meets a connection that is already running.
    await state.read(serviceProvider).init()
    await state.read(serviceProvider).start()
    const { launch, told } = await start(device)
    // `startCore` is mocked, so the test itself says whether the core is new.
    state.notifier(coreActionProvider).isNew = isNewCore
    const initStatus = vi.spyOn(state.notifier(setupActionProvider), 'initStatus')
    await launch.attach()
    // Both kinds of recovery leave out the automatic setup.
    expect(initStatus).not.toHaveBeenCalled()
    return told
  }
  vi.spyOn(CoreLib.prototype, 'startListener').mockResolvedValueOnce()
  // The account is created within `start`, too late for a spy on the instance, so the prototype is
  // changed. It is shared with later tests and has to be restored.
  const restore = vi.spyOn(PlatformAccount.prototype, 'restore').mockResolvedValue()
  onTestFinished(() => restore.mockRestore())
  expect(await launchOnce()).toEqual([expect.stringContaining('Automatic setup was skipped')])
  expect(state.read(isStartProvider), 'the connection of the earlier page').toBe(true)
  expect(loggedSteps()).toEqual(['core', 'account', 'lineTest'])
  expect(state.read(currentProfileIdProvider)).toBe(home.id)

  // The launch above has finished, so counting begins anew. The first `start` finds no failure,
  // the second finds 1, and the launch after them finds 2, which deselects the profile.
  await start(device)
  await start(device)
  expect(await launchOnce(true)).toEqual([expect.stringContaining('the profile Home has been')])
  expect(await state.read(serviceProvider).getRunTime(), 'nobody configures a new core').toBeNull()
  expect(state.read(currentProfileIdProvider)).toBeNull()
  // The profile is only deselected. It stays in the list, where the person can select it again.
  expect(state.read(profilesProvider)).toEqual([home])
})

test('closes when the settings can’t be opened, and removes them if the person agrees', async () => {
  const dataFolder = temporaryFolder()
  const preferences = join(dataFolder, 'preferences.json')
  // The JSON breaks off after the colon, so it can't be parsed.
  writeFileSync(preferences, '{"config":')
  const exit = vi.fn()
  const { launch, startCore, told } = await start(testDevice({ dataFolder, exit }))
  await launch.attach()
  expect(told).toEqual(['The cache is corrupted. Clear it?'])
  expect(existsSync(preferences)).toBe(false)
  // The launch ends before its first step, as there are no settings to start the core with.
  expect(startCore).not.toHaveBeenCalled()
  // The app may exit only after `attach` has resolved, so the call is waited for.
  await vi.waitFor(() => expect(exit).toHaveBeenCalled(), waitTimeoutMs)
})
