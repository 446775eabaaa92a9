/*
 * Follows one person from a started app without an account to a page that is loaded through the
 * connection. Each step builds on the one before: core, restored session, setup, sign-in,
 * connection.
 */
import { expect, test } from 'vitest'
import { echoPage, fetchThrough } from '../../host/core/testing/test-core.ts'
import { coreActionProvider } from '../connection/core-action.ts'
import { setupActionProvider } from '../connection/setup-action.ts'
import { currentProfileProvider } from '../profiles/current-profile.ts'
import { initProvider } from '../state/global-state.ts'
import { email, openMachine, password } from './testing/open-app.ts'

test('a person signs in and connects', async () => {
  const { open } = await openMachine()
  const { state, account, port } = await open()
  const setup = state.notifier(setupActionProvider)
  await state.notifier(coreActionProvider).startCore()
  await account.restore()
  await setup.initStatus()
  state.notifier(initProvider).set(true)
  // The same call succeeds after the sign-in, so it is the account that makes the difference.
  expect(await setup.setRunning(true), 'without an account').toBe(false)

  await account.login(email, password)
  expect(account.state).toMatchObject({ step: null, message: null, subscription: { email } })
  expect(state.read(currentProfileProvider)).toMatchObject({ label: 'Premium' })
  expect(await setup.setRunning(true)).toBe(true)
  const page = await echoPage()
  // The page is requested through the app's local port, so its reply shows that traffic really
  // passes, beyond the reported state.
  expect(await fetchThrough({ way: 'http', port }, `http://127.0.0.1:${page}/`)).toBe('GET / ')
}, 30_000)
