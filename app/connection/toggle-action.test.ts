/*
 * Toggles the connection through the real action, with the core's setup and the start of the
 * connection replaced by fakes. The tests set the lines, the start time and the profile id by
 * hand, as these decide what a tap does and when a failure is cleared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { groupOf } from '../core/groups/testing/group-of.ts'
import { groupsProvider } from '../lines/groups.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { startTimeProvider } from '../state/connection.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { currentProfileIdProvider } from '../state/settings.ts'
import { coreSetupProvider } from './setup/core-setup.ts'
import { setupActionProvider } from './setup/setup-action.ts'
import { simpleConnectionActionProvider } from './toggle-action.ts'

const lines = groupOf('Lines', ['Tokyo'], { now: 'Tokyo' })
let state: StateContainer
beforeEach(() => {
  // There is no current profile and no line at first, so a test that needs a line has to set one.
  state = new StateContainer([override(currentProfileProvider, null)])
})
afterEach(() => state.dispose())

/** A fake connection with the given results. */
function connection({ isCurrent = true, setRunning = async () => true } = {}) {
  vi.spyOn(state.notifier(coreSetupProvider), 'isCurrent').mockResolvedValue(isCurrent)
  const setup = state.notifier(setupActionProvider)
  return {
    toggle: () => state.notifier(simpleConnectionActionProvider).toggle(),
    status: () => state.read(simpleConnectionActionProvider),
    setRunning: vi.spyOn(setup, 'setRunning').mockImplementation(setRunning),
    applyProfile: vi.spyOn(setup, 'applyProfile').mockImplementation(async () => {
      // Lines appear only through this call, as they would after a profile is applied.
      state.notifier(groupsProvider).set([lines])
      return true
    }),
  }
}
const failure = (message: string) => ({ status: 'failed', error: { message } })

test('a tap connects, the next one disconnects, and one in between does nothing', async () => {
  state.notifier(groupsProvider).set([lines])
  const { toggle, status, setRunning } = connection()
  // Not awaited, so that the loading state and a second tap can be tested while this one is under
  // way.
  const first = toggle()
  expect(status()).toEqual({ status: 'loading' })
  await toggle()
  await first
  expect(status()).toMatchObject({ status: 'ready' })
  // A start time is what makes the next tap a disconnection. The lines are emptied as well, to
  // show that disconnecting needs none.
  state.notifier(startTimeProvider).set(1)
  state.notifier(groupsProvider).set([])
  await toggle()
  expect(setRunning.mock.calls.map(([running]) => running)).toEqual([true, false])
})

test('a person reads why there is no connection, until there is one or the lines are others', async () => {
  const { toggle, status, setRunning } = connection({ setRunning: async () => false })
  await toggle()
  expect(status()).toMatchObject(
    failure('No available lines. Update your plan or contact support.'),
  )
  // Without lines the attempt ends before anything is started.
  expect(setRunning).not.toHaveBeenCalled()
  // Another profile may have other lines, so the old reason no longer applies.
  state.notifier(currentProfileIdProvider).set(2n)
  expect(status()).toMatchObject({ status: 'ready' })
  state.notifier(groupsProvider).set([lines])
  await toggle()
  expect(status()).toMatchObject(failure('Connection failed'))
  // The connection has come up by other means than a tap, and that clears the failure too.
  state.notifier(startTimeProvider).set(1)
  expect(status()).toMatchObject({ status: 'ready' })
})

test('after a launch that applied no profile, a tap does that first', async () => {
  const { toggle, status, applyProfile, setRunning } = connection({ isCurrent: false })
  // No lines are set here, so this tap would fail if it looked for them before applying the
  // profile.
  await toggle()
  expect(applyProfile).toHaveBeenCalledOnce()
  expect(setRunning).toHaveBeenCalledOnce()
  expect(status()).toMatchObject({ status: 'ready' })
})
