/*
 * Checks how `handleExit` closes the app: the order of its steps, and that a second call, a failed
 * save or a core that hangs doesn't upset it. `openApp` replaces saving, marking, closing the core
 * and leaving the app with functions that note their names, so each test compares one list of
 * steps.
 */
import { expect, test, vi } from 'vitest'
import { fakeTimers } from '../../tools/testing/fake-timers.ts'
import { waitTimeoutMs } from '../../tools/testing/wait-timeout.ts'
import { coreLibProvider } from '../connection/core-lib.ts'
import { override } from '../state/container/container.ts'
import { storeActionProvider } from '../state/store-action.ts'
import { testContainer } from '../state/testing/test-container.ts'
import { type BootGuard, bootGuardProvider } from './launch/crash-guard.ts'
import { systemActionProvider } from './system-action.ts'

/** Opens an app, and records its steps when it closes. `instead` replaces a step. */
async function openApp(instead: { save?: () => Promise<void>; close?: () => Promise<void> } = {}) {
  vi.spyOn(console, 'info').mockReturnValue()
  const steps: string[] = []
  // Makes a step that adds its name when it is called, not when it is set up.
  const note = (step: string) => async () => void steps.push(step)
  const guard: Partial<BootGuard> = { markClosed: note('mark') }
  const state = await testContainer([override(bootGuardProvider, guard as BootGuard)], {
    exit: () => steps.push('exit'),
  })
  vi.spyOn(state.notifier(storeActionProvider), 'savePreferences').mockImplementation(
    instead.save ?? note('save'),
  )
  vi.spyOn(state.notifier(coreLibProvider), 'close').mockImplementation(
    instead.close ?? note('close'),
  )
  return { system: state.notifier(systemActionProvider), steps }
}

test('the app closes in good order, and once', async () => {
  const { system, steps } = await openApp()
  // Both calls share one run, which the first one's options govern: `save` is noted although the
  // second asks to leave it out.
  await Promise.all([system.handleExit(), system.handleExit({ saveConfig: false })])
  await vi.waitFor(() => expect(steps).toEqual(['save', 'mark', 'close', 'exit']), waitTimeoutMs)
})

test('settings that can’t be saved don’t keep it open', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const { system, steps } = await openApp({ save: () => Promise.reject(new Error('Disk full')) })
  await system.handleExit()
  // The rejecting save takes the place of the noting one, so `save` is missing from the list.
  await vi.waitFor(() => expect(steps).toEqual(['mark', 'close', 'exit']), waitTimeoutMs)
  expect(log).toHaveBeenCalledWith('[APP] Preferences save failed: Error: Disk full')
})

test('a core that doesn’t end keeps it open for three seconds', async () => {
  // This promise never settles, so only the time limit can end the wait.
  const { system, steps } = await openApp({ close: () => new Promise(() => {}) })
  fakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const exit = system.handleExit()
  // One millisecond short of the limit of 3000, the app must still be open.
  await vi.advanceTimersByTimeAsync(2999)
  expect(steps).toEqual(['save', 'mark'])
  await vi.advanceTimersByTimeAsync(1)
  await exit
  await vi.waitFor(() => expect(steps).toEqual(['save', 'mark', 'exit']), waitTimeoutMs)
})
