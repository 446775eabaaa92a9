/*
 * Drives the account's upkeep against a fake service by moving the clock, the app's visibility and
 * the current page. The one test runs as a sequence: each stage relies on the load time and the
 * plan left by the stage before.
 */
import { expect, test, vi } from 'vitest'
import { DeviceError } from '../../../device/device-error.ts'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { waitTimeoutMs } from '../../../tools/testing/wait-timeout.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { currentPageLabelProvider } from '../../state/view/navigation.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { openMachine, password, register } from '../testing/open-app.ts'
import { accountUpkeepProvider } from './upkeep.ts'

const email = 'ann@home.test'

test('renews the plan when it is looked at again after a while, and tries twice before it complains', async () => {
  const { service, open } = await openMachine()
  const theirs = register(service, email)
  const { state, account, device } = await open()
  await account.login(email, password)
  // Reading the provider builds the notifier, whose listeners start the refreshes below.
  state.read(accountUpkeepProvider)
  const minute = 60_000
  // `setInterval` stays real, so the 15-minute clock can't cause a refresh here.
  fakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const used = () => account.state.subscription?.d
  const comeBack = async (after: number) => {
    state.notifier(appVisibleProvider).set(false)
    vi.setSystemTime(Date.now() + after)
    state.notifier(appVisibleProvider).set(true)
    await vi.waitFor(() => expect(account.state.step).toBeNull(), waitTimeoutMs)
  }
  theirs.plan.used = 1
  await comeBack(14 * minute)
  expect(used()).toBe(0)
  // 14 + 2 = 16 minutes since the login's load, past the limit of 15.
  await comeBack(2 * minute)
  expect(used()).toBe(1)

  theirs.plan.used = 2
  vi.setSystemTime(Date.now() + 15 * minute)
  state.notifier(currentPageLabelProvider).set('simpleLines')
  expect(account.state.step).toBeNull()
  state.notifier(currentPageLabelProvider).set('simpleMe')
  await vi.waitFor(() => expect([used(), account.state.step]).toEqual([2, null]), waitTimeoutMs)

  vi.spyOn(device.http, 'request').mockRejectedValue(new DeviceError('http', 'No network'))
  // Becoming visible resets `#hasRetried`, so this first failure is hidden and the old plan stays.
  await comeBack(15 * minute)
  expect(account.state).toMatchObject({ message: null, subscription: { d: 2 } })
  const { platformRequestFailed } = currentAppLocalizations.value
  // The retry waits 5000 ms, so a few rounds of 1000 ms reach it; its failure is shown.
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(1000)
    expect(account.state.message).toBe(platformRequestFailed)
  }, waitTimeoutMs)
  // A page change doesn't reset `#hasRetried`, so this failure isn't hidden either.
  state.notifier(currentPageLabelProvider).set('simpleConnection')
  await vi.waitFor(() => expect(account.state.step).toBeNull(), waitTimeoutMs)
  expect(account.state.message, 'still the same').toBe(platformRequestFailed)
  expect(used()).toBe(2)
})
