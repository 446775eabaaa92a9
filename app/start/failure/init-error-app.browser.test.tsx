import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { DeviceError } from '../../../device/device-error.ts'
import { NewerDataException } from '../../common/exceptions.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { InitErrorApp } from './init-error-app.tsx'

test('data that can’t be cleared leaves the screen as it was, with the reason', async () => {
  const clearData = vi.fn().mockRejectedValue(new DeviceError('file-system', 'The disk is full.'))
  const exit = vi.fn()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(<InitErrorApp error={new TypeError('no core')} clearData={clearData} exit={exit} />)
  await expect.element(page.getByText('TypeError: no core', { exact: true })).toBeVisible()
  await userEvent.tab()
  await expect.element(page.getByRole('main')).toHaveFocus()

  const clear = page.getByRole('button', { name: 'Clear data' })
  await clear.click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByRole('button', { name: 'Cancel' })).not.toBeInTheDocument()
  expect(clearData).not.toHaveBeenCalled()

  await clear.click()
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(page.getByText("Couldn't clear the data: The disk is full.")).toBeVisible()
  await expect.element(clear).toBeEnabled()
  expect(exit).not.toHaveBeenCalled()
})

test('nobody is advised to clear the data of a newer version', async () => {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(<InitErrorApp error={new NewerDataException()} clearData={vi.fn()} exit={vi.fn()} />)
  await expect.element(page.getByText(/Install that version/)).toBeVisible()
  await expect
    .element(page.getByText(currentAppLocalizations.value.initFailedTip))
    .not.toBeInTheDocument()
})
