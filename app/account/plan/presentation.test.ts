/*
 * Checks the status and the three texts that the screens show for an account, one row for each
 * case. A row gives only what differs from a signed-out account, and this replaces the real
 * account in a fresh container, so no service is needed. The status is derived from it through the
 * active plan, and the text functions then work on that result.
 */
import { expect, test } from 'vitest'
import { fakeTimers } from '../../../tools/testing/fake-timers.ts'
import type { PlatformSubscription } from '../../platform/operations/subscription.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { type PlatformAccountState, signedOut } from '../session/state.ts'
import { accountName, connectionLabel, simpleAccountProvider, summary } from './presentation.ts'

/**
 * Months count from zero, so this is noon on 1 May in local time. From here, 36 hours lead to
 * midnight on 3 May: 1.5 days, which are rounded up to 2 days left.
 */
const now = new Date(2026, 4, 1, 12)
const hours = (count: number) => new Date(now.getTime() + count * 3_600_000)
/**
 * With these units, the free row has 2 − 1.5 GB left, shown as 512 MB. The exhausted row comes to
 * 100 − 60 − 50 = −10, which is raised to 0 and keeps the unit of the allowance.
 */
const GB = 2 ** 30

const plan: PlatformSubscription = {
  email: 'ada@torvane.example',
  name: 'Premium',
  planId: 1n,
  free: false,
  paid: true,
  dailyReset: false,
  advancedFeaturesEnabled: true,
  socks5ChainEnabled: true,
  u: 0,
  d: 0,
  transferEnable: 100 * GB,
  expiredAt: null,
  nextResetAt: null,
  subscribeUrl: 'https://torvane.example/s/1',
}
/**
 * The session is needed too, since an account without one counts as a guest whatever its
 * subscription says.
 */
const withPlan = (change: Partial<PlatformSubscription>): Partial<PlatformAccountState> => ({
  session: 'session',
  subscription: { ...plan, ...change },
})

// The first column is both the name of the test and the expected status. The last row has used
// more than its allowance and is past its end: expired takes precedence over exhausted.
test.each<[string, Partial<PlatformAccountState>, name: string, label: string, summary: string]>([
  [
    'loading',
    { step: 'session' },
    'Restoring your sign-in…',
    'Loading…',
    'Restoring your sign-in…',
  ],
  [
    'guest',
    {},
    'Sign in to Torvane VPN',
    'Sign in to connect',
    'Your plan and lines sync automatically after sign-in',
  ],
  [
    'loading',
    { session: 'session', step: 'account' },
    'Getting your account…',
    'Loading…',
    'Getting your account…',
  ],
  [
    'unavailable',
    { session: 'session' },
    'Unknown',
    'Unable to contact the platform. Please try again.',
    'Unable to contact the platform. Please try again.',
  ],
  [
    'noPlan',
    withPlan({ planId: null, name: null }),
    'No plan',
    'Choose a plan to connect',
    'Choose a plan to connect',
  ],
  ['paid', withPlan({ expiredAt: hours(24) }), 'Premium', 'Plan active', '2026-05-02 · 1 day left'],
  [
    'paid',
    withPlan({ expiredAt: hours(36) }),
    'Premium',
    'Plan active',
    '2026-05-03 · 2 days left',
  ],
  [
    'free',
    withPlan({ free: true, dailyReset: true, d: 1.5 * GB, transferEnable: 2 * GB }),
    'Premium',
    'Never expires',
    'Free data today 512 MB',
  ],
  [
    'exhausted',
    withPlan({ u: 60 * GB, d: 50 * GB }),
    'Premium',
    'Traffic allowance exhausted',
    '0 GB remaining. Visit the store',
  ],
  [
    'expired',
    withPlan({ u: 200 * GB, expiredAt: hours(-1) }),
    'Premium',
    'Expired',
    'Your plan has expired. Renew it to connect',
  ],
])('%s', (status, account, name, label, text) => {
  // Set before anything is read, because both the plan's state and the days left depend on the
  // time.
  fakeTimers({ now })
  const state = new StateContainer([
    override(platformAccountProvider, { ...signedOut, ...account }),
  ])
  const shown = state.read(simpleAccountProvider)
  const texts = currentAppLocalizations.value
  expect(shown.status).toBe(status)
  expect([accountName, connectionLabel, summary].map((tell) => tell(shown, texts))).toEqual([
    name,
    label,
    text,
  ])
  // Disposes of the active plan as well, which clears the timer that it starts for a plan with an
  // end.
  state.dispose()
})
