/*
 * Checks which plan the list begins with and what may change that: the own plan, a request from
 * elsewhere, a press, and another person signing in. `showPage` covers a fixed account; the last
 * test builds its own container to change the account while the list is shown.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { platformAccountProvider } from '../../account/session/signed-in.ts'
import { signedOut } from '../../account/session/state.ts'
import { showPage } from '../../account/testing/show-page.tsx'
import { signedInState } from '../../account/testing/signed-in-state.ts'
import type { JsonObject } from '../../common/records/json.ts'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import { override, StateContainer } from '../../state/container/container.ts'
import { hold } from '../../state/container/provide.ts'
import { openSimpleStore, storePlanRequestProvider } from '../open-store.tsx'
import { PlatformPlan } from '../records/plan.ts'
import { PlanList } from './plan-list.tsx'

/**
 * Premium can't be bought for a month, just for a year. Forever has a one-time price, which makes
 * no offer, and a description with escaped tags that must appear as text.
 */
const told: JsonObject[] = [
  {
    id: 1,
    name: 'Premium',
    month_price: 2500,
    year_price: 24_000,
    purchase_restrictions: { month_price: 'No' },
  },
  { id: 2, name: 'Basic', month_price: 900 },
  {
    id: 5,
    name: 'Forever',
    onetime_price: 99_900,
    content: '<li>&lt;b&gt;All&lt;/b&gt; lines</li>',
  },
]
const plans = told.map((plan) => PlatformPlan.fromJson({ show: true, sell: true, ...plan }))

/** The name of the selected plan. */
async function selected(): Promise<string | undefined> {
  // `elements()` doesn't wait, so the list has to be there first. The plans' radio buttons come
  // before those of the periods, which makes the first checked one the plan.
  await expect.element(page.getByRole('radio', { name: 'Premium' })).toBeEnabled()
  const [plan] = page.getByRole('radio', { checked: true }).elements()
  return plan?.parentElement?.textContent
}

test('the store begins with the own plan, leaves the others within reach, and takes a request for one once', async () => {
  const onBuy = vi.fn()
  const { state } = await showPage(<PlanList plans={plans} onBuy={onBuy} />, { plan_id: 2 })
  expect(await selected()).toBe('Basic')
  await page.getByText('Forever', { exact: true }).click()
  await expect.element(page.getByText('No plans are available right now.')).toBeVisible()
  await expect.element(page.getByText('<b>All</b> lines')).toBeVisible()

  // Premium's month is restricted, so the request leads to its year, and that is what gets bought.
  // The request is null afterwards, or it would undo later choices.
  state.notifier(storePlanRequestProvider).set(1n)
  await expect.element(page.getByRole('radio', { name: /^Monthly/ })).toBeDisabled()
  await page.getByRole('button', { name: 'Buy now' }).click()
  expect(onBuy.mock.calls).toMatchObject([[{ plan: { id: 1n }, period: 'year' }]])
  expect(state.read(storePlanRequestProvider)).toBe(null)
})

test('the store begins with the first plan if the own one has no offer, also when asked for it', async () => {
  const { state } = await showPage(<PlanList plans={plans} onBuy={() => {}} />, { plan_id: 5 })
  expect(await selected()).toBe('Premium')
  await page.getByText('Basic', { exact: true }).click()
  expect(await selected()).toBe('Basic')
  // Asking for the own plan drops the press on Basic. As the own plan has no offer, the list
  // begins with the first again.
  openSimpleStore(state)
  await expect.poll(selected).toBe('Premium')
})

test('whoever signs in after another person finds their own plan, and what a guest has pressed outlasts the sign-in', async () => {
  // Holds the account in a provider which the test can set, so people come and go without the list
  // being rebuilt.
  const account = hold(signedOut)
  const state = new StateContainer([override(platformAccountProvider, account)])
  showScreen(state, <PlanList plans={plans} onBuy={() => {}} />)
  const signIn = (email: string) =>
    state.notifier(account).set(signedInState({ email, plan_id: 2 }))
  const signOut = () => state.notifier(account).set(signedOut)

  expect(await selected()).toBe('Premium')
  // Premium is already selected, so this press changes nothing visible. It still has to count as
  // the guest's choice and win over Ann's own plan.
  await page.getByRole('radiogroup', { name: 'Store' }).getByText('Premium').click()
  signIn('ann@home.test')
  expect(await selected()).toBe('Premium')
  signOut()
  // Bob follows Ann, so the choice she took over from the guest is dropped and his own plan
  // appears.
  signIn('bob@home.test')
  expect(await selected()).toBe('Basic')
  signOut()
  expect(await selected()).toBe('Premium')
  // Pressing the buy button also settles the plan, so the sign-in on the way to paying can't swap
  // it.
  await page.getByRole('button', { name: 'Buy now' }).click()
  signIn('ann@home.test')
  expect(await selected()).toBe('Premium')
})
