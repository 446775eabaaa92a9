import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { showFloatingDialog } from '../../kit/dialogs/show-floating-dialog.tsx'
import { rootNavigatorProvider } from '../elements/pages/root-navigator.ts'
import { showScreen } from '../elements/testing/show-screen.tsx'
import { StateContainer } from '../state/container/container.ts'
import { ForcedUpdateDialog } from './forced-update-dialog.tsx'

test('begins the update once at a time, and again after a failure', async () => {
  const updates: PromiseWithResolvers<void>[] = []
  const onUpdate = () => {
    updates.push(Promise.withResolvers())
    return updates.at(-1)!.promise
  }
  const state = new StateContainer()
  void showFloatingDialog(state.read(rootNavigatorProvider), () => (
    <ForcedUpdateDialog notes="Faster" updateLabel="Update" onUpdate={onUpdate} />
  ))
  showScreen(state, 'Below')
  const failure = page.getByText('Update failed')
  await page.getByRole('button', { name: 'Update' }).click()
  await expect.element(page.getByRole('button', { name: 'Downloading update' })).toBeDisabled()
  updates[0]?.reject(new Error('No network'))
  await expect.element(failure).toBeVisible()
  await page.getByRole('button', { name: 'Update' }).click()
  await expect.element(failure).not.toBeInTheDocument()
  expect(updates).toHaveLength(2)
})
