/*
 * Renders the confirmation page with a stubbed account and API, signs the account out while the
 * decision is open, and checks that only closing is left.
 */
import { flushSync } from 'react-dom'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import type { PlatformApi } from '../../platform/api.ts'
import { platformApiProvider } from '../../platform/api-provider.ts'
import { override, StateContainer } from '../../state/container/container.ts'
import { hold } from '../../state/container/provide.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { signedOut } from '../session/state.ts'
import { signedInState } from '../testing/signed-in-state.ts'
import { PlatformQrConfirmPage } from './confirm-page.tsx'

test('a phone that is signed out meanwhile has nothing left to approve', async () => {
  const account = hold(signedInState())
  const scan = { desktop: { model: 'Acme Book' }, target: 'web' }
  // The stub answers whatever is asked with the same scan, passed through the caller's own reader.
  // It has no device summary, so approval needs no selection and both buttons appear.
  const api = { request: async (_, read) => read(scan) } as Partial<PlatformApi> as PlatformApi
  const state = new StateContainer([
    override(platformAccountProvider, account),
    override(platformApiProvider, api),
  ])
  showScreen(state, <PlatformQrConfirmPage payload={{ qrId: 'a', scanSecret: 'b' }} />)
  const buttons = () =>
    page
      .elementLocator(document.querySelector('.qr-approval')!)
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent)
  await expect.poll(buttons).toEqual(['Approve sign-in', 'Cancel'])
  // Flushing makes React render the change before the next line, which reads the buttons once
  // without polling.
  flushSync(() => state.notifier(account).set(signedOut))
  expect(buttons()).toEqual(['Close'])
  await expect.element(page.getByText(/sign-in has expired/)).toBeVisible()
})
