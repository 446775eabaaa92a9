/*
 * Renders the membership card in a real browser with a fixed account state and checks what a
 * person would see. `show` puts the state into a container in place of the real account, and the
 * tests then read the card's visible text, its layout or the colour of its bar. The last test also
 * controls the clock, to follow the countdown past the reset.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { type PlatformAccountState, signedOut } from '../../account/session/state.ts'
import { signedInState } from '../../account/testing/signed-in-state.ts'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import { override, StateContainer } from '../../state/container/container.ts'
import { PlatformMembershipCard } from './card.tsx'

/**
 * Returns the container, so that a test can reach the notifiers behind the card.
 */
function show(account: PlatformAccountState, detailed: boolean) {
  const state = new StateContainer([override(platformAccountProvider, account)])
  showScreen(state, <PlatformMembershipCard detailed={detailed} showStoreEntry />)
  return state
}

const card = page.getByRole('group', { name: 'Current plan' })
/**
 * `innerText` follows the rendered layout, so blocks end up on separate lines. Joining these with
 * " | " lets one string check both the words and their order.
 */
const words = async () =>
  ((await card.findElement()) as HTMLElement).innerText.split(/\n+/).join(' | ')
const away = 'Unable to contact the platform. Please try again.'

test.each<[string, PlatformAccountState, string]>([
  ['paid', signedInState(), 'Premium | Never expires | Plan active'],
  ['restoring', { ...signedOut, step: 'session' }, 'Restoring your sign-in…'],
  [
    'out of reach',
    { ...signedOut, session: 'Bearer x', message: away },
    `Current plan | Unknown | ${away} | Retry`,
  ],
  [
    'suspended',
    { ...signedOut, code: 'ACCOUNT_SUSPENDED' },
    'Welcome to Torvane VPN | Sign in to Torvane VPN | Signed out | ' +
      'Your plan and lines sync automatically after sign-in | Store | Sign in | ' +
      'Your account has been suspended. Contact support.',
  ],
])('the compact card of an account that is %s', async (_, account, shown) => {
  show(account, false)
  expect(await words()).toBe(shown)
})

test.each([320, 390])('at %i px, what an account lacks is said in one line', async (width) => {
  await page.viewport(width, 700)
  show(signedInState({ d: 1 }), false)
  const badge = await page.getByText('Traffic allowance exhausted').findElement()
  // A range has one client rectangle for each line its text takes, so a single rectangle proves
  // that the badge doesn't wrap.
  const range = new Range()
  range.selectNodeContents(badge)
  expect(range.getClientRects()).toHaveLength(1)
})

// The bar turns to a warning once 80% is used: 799 of 1000 is still a success, 400 + 400 is not.
// 875 leaves 12.5%, which rounds to 13%, and 991 leaves 0.9%, which has its own text. An expired
// plan is an error even with its traffic untouched.
test.each([
  [{ d: 799 }, '20% remaining', 'success'],
  [{ u: 400, d: 400 }, '20% remaining', 'warning'],
  [{ d: 875 }, '13% remaining', 'warning'],
  [{ d: 991 }, 'Less than 1% remaining', 'warning'],
  [{ d: 1200 }, '0% remaining', 'error'],
  [{ transfer_enable: 0 }, '0% remaining', 'error'],
  [{ expired_at: 1000 }, '100% remaining', 'error'],
])('of 1000 bytes, %o leaves %s in the colour of %s', async (plan, share, level) => {
  show(signedInState({ transfer_enable: 1000, ...plan }), true)
  await expect.element(page.getByText(share, { exact: true })).toBeVisible()
  const bar = page.getByRole('progressbar', { name: 'Used traffic' }).element() as HTMLElement
  expect(bar.style.getPropertyValue('--bar-color')).toBe(`var(--${level})`)
})

test.each([{ u: -1 }, { plan_id: null }])('there is no traffic to show for %o', async (plan) => {
  show(signedInState(plan), true)
  expect(await words()).not.toContain('Used')
})

test('a free plan counts down to its reset, and then asks for the new figures once', async () => {
  // The clock starts at 0, so the reset time in seconds is also the time left: 97,379 s, or
  // 27:02:59.
  fakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: 0 })
  const reset = 27 * 3600 + 179
  const plan = { name: 'Free', reset_traffic_method: 5 }
  const state = show(signedInState({ is_free: true, plan, next_reset_at: reset }), true)
  const refresh = vi.spyOn(state.notifier(platformAccountProvider), 'refresh').mockResolvedValue()
  await expect.element(page.getByRole('timer')).toMatchTextContent(/^27:02:\d\d$/)

  // Setting the time moves the clock without running timers. The second that follows lets the
  // countdown tick.
  vi.setSystemTime(reset * 1000)
  await vi.advanceTimersByTimeAsync(1000)
  await expect.element(page.getByRole('timer')).toHaveTextContent('00:00:00')
  // Back to the moment of the reset, so that 29 seconds later the delay of 30 seconds hasn't
  // passed yet.
  vi.setSystemTime(reset * 1000)
  await vi.advanceTimersByTimeAsync(29_000)
  expect(refresh).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(refresh).toHaveBeenCalledOnce()
})
