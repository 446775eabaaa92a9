/*
 * Draws the screen for a failed start in a real browser, with mocks in place of clearing and
 * exiting. The first test walks through the buttons, from a cancelled dialog to a clearing that
 * fails. The others pass in one error each and check which advice and which buttons it leads to.
 */
import { createRoot } from 'react-dom/client'
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { DeviceError } from '../../../device/device-error.ts'
import { NewerDataException, PlatformConfigOptionException } from '../../common/exceptions.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { InitErrorApp } from './init-error-app.tsx'

test('data that can’t be cleared leaves the screen as it was, with the reason', async () => {
  const clearData = vi.fn().mockRejectedValue(new DeviceError('file-system', 'The disk is full.'))
  const exit = vi.fn()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(<InitErrorApp error={new TypeError('no core')} clearData={clearData} exit={exit} />)
  await expect.element(page.getByText('TypeError: no core', { exact: true })).toBeVisible()
  // The first Tab has to land on the text itself, or a long stack trace couldn't be scrolled with
  // the keys.
  await userEvent.tab()
  await expect.element(page.getByRole('main')).toHaveFocus()

  const clear = page.getByRole('button', { name: 'Clear data' })
  await clear.click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  // Waits for the dialog to go, so that the next click reaches the button on the screen.
  await expect.element(page.getByRole('button', { name: 'Cancel' })).not.toBeInTheDocument()
  expect(clearData).not.toHaveBeenCalled()

  await clear.click()
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(page.getByText("Couldn't clear the data: The disk is full.")).toBeVisible()
  // The button is disabled during the clearing, and has to come back for another try.
  await expect.element(clear).toBeEnabled()
  // Exiting after a failed clearing would take the reason off the screen.
  expect(exit).not.toHaveBeenCalled()
})

// The errors of kind 'other' are told apart by their message alone, so these rows also guard the
// wording that the screen looks for.
test.each([
  ['of a newer version', new NewerDataException(), /Install that version/],
  ['in use by another program', new DeviceError('other', 'database is locked'), /Reload this page/],
  ['on a full disk', new DeviceError('file-system', 'ENOSPC'), /Reload this page/],
  [
    'in a database on a full disk',
    new DeviceError('other', 'database or disk is full'),
    /Reload this page/,
  ],
  [
    'in a database that is read-only',
    new DeviceError('other', 'attempt to write a readonly database'),
    /Reload this page/,
  ],
  ['in a locked keyring', new DeviceError('platform', '', { code: 'unreadable' }), /Unlock your/],
])('nobody is first advised to clear data %s', async (_, error, advice) => {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(<InitErrorApp error={error} clearData={vi.fn()} exit={vi.fn()} />)
  await expect.element(page.getByRole('heading', { name: 'Startup failed' })).toBeVisible()
  // Read once without waiting, which works because the heading above is already visible.
  const text = page.getByRole('main').element().textContent
  expect(text).toMatch(advice)
  // This is the general advice, for errors that point to no other remedy.
  expect(text).not.toContain(currentAppLocalizations.value.initFailedTip)
})

test('a refused option is named with the reason, and no data is offered for it', async () => {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  const error = new PlatformConfigOptionException('The signature is wrong')
  root.render(<InitErrorApp error={error} clearData={vi.fn()} exit={vi.fn()} />)
  await expect.element(page.getByText(/--platform-config/)).toBeVisible()
  await expect.element(page.getByText('The signature is wrong', { exact: true })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Exit' })).toBeVisible()
  // query() doesn't wait, so this comes last: before the first drawing, the button would be absent
  // in any case.
  expect(page.getByRole('button', { name: 'Clear data' }).query()).toBeNull()
})
