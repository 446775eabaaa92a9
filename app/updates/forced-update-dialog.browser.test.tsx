import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { showFloatingDialog } from '../../kit/dialogs/show-floating-dialog.tsx'
import { BaseNavigator } from '../../kit/routes/base-navigator.tsx'
import { Navigator } from '../../kit/routes/navigator.tsx'
import { UiLocalizationsScope } from '../../kit/shell/ui-localizations.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { ForcedUpdateDialog } from './forced-update-dialog.tsx'

test('begins the update once at a time, and again after a failure', async () => {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  const updates: PromiseWithResolvers<void>[] = []
  const onUpdate = () => {
    updates.push(Promise.withResolvers())
    return updates.at(-1)!.promise
  }
  const navigator = new BaseNavigator()
  void showFloatingDialog(navigator, () => (
    <ForcedUpdateDialog notes="Faster" updateLabel="Update" onUpdate={onUpdate} />
  ))
  root.render(
    <UiLocalizationsScope value={currentAppLocalizations.value}>
      <Navigator navigator={navigator}>Below</Navigator>
    </UiLocalizationsScope>,
  )
  const failure = page.getByRole('alert')
  await page.getByRole('button', { name: 'Update' }).click()
  await expect.element(page.getByRole('button', { name: 'Downloading update' })).toBeDisabled()
  updates[0]?.reject(new Error('No network'))
  await expect.element(failure).toHaveTextContent('Update failed')
  await page.getByRole('button', { name: 'Update' }).click()
  await expect.element(failure).not.toBeInTheDocument()
  expect(updates).toHaveLength(2)
})
