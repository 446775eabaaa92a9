/*
 * Checks which plan id waits for the store when it is opened without one: the account's own plan,
 * even if it has expired or has no traffic left, but null for a free plan or none.
 */
import { expect, test } from 'vitest'
import { platformAccountProvider } from '../account/session/signed-in.ts'
import { signedInState } from '../account/testing/signed-in-state.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { openSimpleStore, storePlanRequestProvider } from './open-store.tsx'

test.each([
  ['an active plan', {}, 1n],
  ['an expired plan', { expired_at: 1 }, 1n],
  ['no traffic left', { u: 1 }, 1n],
  ['a free plan', { is_free: true }, null],
  ['no plan', { is_free: null, plan_id: null }, null],
])('the store begins for an account with %s', (_, plan, selected) => {
  const state = new StateContainer([override(platformAccountProvider, signedInState(plan))])
  openSimpleStore(state)
  expect(state.read(storePlanRequestProvider)).toBe(selected)
})
