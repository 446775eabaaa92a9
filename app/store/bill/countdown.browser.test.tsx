/*
 * Checks that the countdown follows the service's clock across time spent hidden, and reports its
 * end a single time. The clock is tied to `performance.now()`, so advancing the fake timers moves
 * the service's time without waiting.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { showPage } from '../../account/testing/show-page.tsx'
import { setServiceClock } from '../../platform/service-clock.ts'
import { appVisibleProvider } from '../../state/global-state.ts'
import { PlatformOrder } from '../records/order.ts'
import { StoreOrderCountdown } from './countdown.tsx'

test('it reads the clock after a pause, and tells its end once', async () => {
  fakeTimers({ toFake: ['performance'] })
  const now = Math.floor(Date.now() / 1000)
  setServiceClock(new Date(now * 1000).toUTCString(), performance.now())
  const order = PlatformOrder.fromJson({
    trade_no: 'A',
    status: 0,
    plan: { id: 1 },
    period: 'month_price',
    total_amount: 1,
    expires_at: now + 6005,
  })
  const onExpired = vi.fn()
  const { state } = await showPage(<StoreOrderCountdown order={order} onExpired={onExpired} />)
  const shown = () => page.getByRole('timer').query()?.textContent
  // 6005 seconds are 100:05. The pattern also accepts any time down to 99:00, as a few seconds may
  // pass before the first look.
  await expect.poll(shown).toMatch(/^Payment time remaining (100:0|99:\d)\d$/)

  // Waits a frame after each change of visibility, so that the app can react to being hidden
  // before the time jumps.
  const comeBackAfter = async (seconds: number) => {
    state.notifier(appVisibleProvider).set(false)
    await new Promise(requestAnimationFrame)
    vi.advanceTimersByTime(seconds * 1000)
    state.notifier(appVisibleProvider).set(true)
    await new Promise(requestAnimationFrame)
  }
  // 7000 seconds go past the deadline at 6005, so the remaining time is held at 00:00.
  await comeBackAfter(7000)
  await expect.poll(shown).toMatch(/00:00.*Payment window expired/)
  // Coming back once more after the end must not call `onExpired` again.
  await comeBackAfter(10)
  expect(onExpired).toHaveBeenCalledOnce()
})
