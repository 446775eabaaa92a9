import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { showScreen } from '../../elements/testing/show-screen.tsx'
import { override, StateContainer } from '../../state/container/container.ts'
import { platformAccountProvider } from '../session/signed-in.ts'
import { signedInState } from '../testing/signed-in-state.ts'
import { PlatformAuthProgress } from './progress.tsx'

test('a sign-in that has ended doesn’t begin anew while its page closes', async () => {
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
