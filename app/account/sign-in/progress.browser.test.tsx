/*
 * Checks the progress card that covers a sign-in page: which text it shows for an account that is
 * signed in, and how the focus goes to the card and back. The second test drives `busy` by hand,
 * with a key press to start the request and a click to end it.
 */
import { useState } from 'react'
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import { override, StateContainer } from '../../state/container/container.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { signedInState } from '../testing/signed-in-state.ts'
import { PlatformAuthProgress } from './progress.tsx'

test('a sign-in that has ended doesn’t begin anew while its page closes', async () => {
  // Although `busy` is true and a message is given, the signed-in account makes the card name a
  // loading step instead.
  const state = new StateContainer([override(platformAccountProvider, signedInState())])
  showScreen(
    state,
    <PlatformAuthProgress busy message="Signing in…">
      {null}
    </PlatformAuthProgress>,
  )
  const progress = page.getByRole('group', { name: 'Loading…' })
  await expect.element(progress).toBeInTheDocument()
  expect(progress.element().textContent).toBe('Getting the line list…')
})

test('a field has the focus back after a request before the card that had it goes', async () => {
  const state = new StateContainer([])
  const Form = () => {
    const [busy, setBusy] = useState(false)
    return (
      <PlatformAuthProgress busy={busy} message="Signing in…">
        <input aria-label="Password" onKeyDown={() => setBusy(true)} />
        <output onClick={() => setBusy(false)}>Answer</output>
      </PlatformAuthProgress>
    )
  }
  showScreen(state, <Form />)
  await page.getByRole('textbox', { name: 'Password' }).click()
  await userEvent.keyboard('{Enter}')
  const card = page.getByRole('group', { name: 'Loading…' })
  await expect.element(card).toHaveFocus()
  // The listener must be in place before the click. It notes whether the card still exists at the
  // moment when the focus returns; the card lingers for 150 ms, so it should.
  const returned = new Promise((resolve) => {
    const note = () => resolve(card.query() !== null)
    addEventListener('focusin', note, { once: true })
  })
  // The covered content is inert and takes no real clicks, so the click is sent by script.
  document.querySelector('output')!.click()
  expect(await returned, 'some screen readers miss it otherwise').toBe(true)
  await expect.element(card).not.toBeInTheDocument()
})
