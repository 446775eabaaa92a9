/*
 * Checks in a real browser how dialogs and banners deal with focus, keys and clicks. Before each
 * test, a new container is shown with a single button below, and the dialogs are opened through
 * its provider. The tests then act as a person would, and await the promise of each dialog to see
 * its answer.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { StateContainer } from '../../state/container/container.ts'
import { showScreen } from '../testing/show-screen.tsx'
import { type Dialogs, dialogsProvider } from './dialogs.ts'

let dialogs: Dialogs
beforeEach(async () => {
  const state = new StateContainer()
  dialogs = state.read(dialogsProvider)
  showScreen(state, <button type="button">Below</button>)
  // The click also focuses the button, so that a test can check that the focus returns to it in
  // the end.
  await userEvent.click(page.getByRole('button', { name: 'Below' }))
})

const focused = () => document.activeElement?.textContent

test('a dialog has the keyboard to itself, and gives it back', async () => {
  const saves = dialogs.showSaveChanges()
  const question = page.getByRole('alertdialog', { name: 'Tip' })
  await expect.element(question).toHaveAccessibleDescription('Save the changes?')
  document.querySelector('button')?.focus()
  expect(focused(), 'what is below can’t be used').toBe('Confirm')
  // Opened over the first dialog, which stays unanswered. Because it is destructive, the focus
  // starts on the button to cancel.
  const deletes = dialogs.showMessage('Delete it?', { title: 'Sure?', destructive: true })
  await expect.element(page.getByRole('alertdialog', { name: 'Sure?' })).toBeVisible()
  expect(focused(), 'Enter destroys nothing by accident').toBe('Cancel')

  await userEvent.keyboard('{Escape}')
  // Escape closes the upper dialog only, and its answer is null, not the false of the cancel
  // button.
  expect(await deletes).toBe(null)
  await expect.poll(focused).toBe('Confirm')
  const held = new KeyboardEvent('keydown', {
    key: 'Enter',
    repeat: true,
    bubbles: true,
    cancelable: true,
  })
  // `dispatchEvent` returns false when a listener has prevented the default, so the repeated Enter
  // presses no button. The Enter below is a fresh press and does confirm.
  expect(document.activeElement?.dispatchEvent(held), 'held since before the question').toBe(false)
  await userEvent.keyboard('{Enter}')
  expect(await saves).toBe(true)
  await expect.poll(focused).toBe('Below')
})

test('only a dialog that may go unanswered closes by a click beside it', async () => {
  const scrim = page.getByRole('button', { name: 'Close', includeHidden: true })
  // Each click is in another place, because two quick ones in the same place would be a double click.
  const clickBeside = (y: number) => userEvent.click(scrim, { position: { x: 5, y } })
  // Without options, the dialog may be closed without an answer, so the click beside it gives
  // null.
  const chosen = dialogs.showCommonDialog<string>((close) => (
    <button type="button" onClick={() => close('Tokyo')}>
      Tokyo
    </button>
  ))
  await expect.element(page.getByRole('alertdialog')).toBeVisible()
  await clickBeside(100)
  expect(await chosen).toBe(null)
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument()

  const noted = dialogs.showAlert('It crashed.', { title: 'Crash', dismissible: false })
  await expect.element(page.getByText('It crashed.')).toBeVisible()
  // Neither this click nor Escape may close the alert. If one did, the button to confirm would be
  // gone and the answer would be null.
  await clickBeside(200)
  await userEvent.keyboard('{Escape}')
  await userEvent.click(page.getByRole('button', { name: 'Confirm' }))
  expect(await noted).toBe(true)
})

test('a banner can be tapped above a dialog', async () => {
  const restart = vi.fn()
  // Not awaited, because nobody answers it: the dialog has to stay open while the banner above it
  // is tapped.
  void dialogs.showSaveChanges()
  dialogs.showBanner('Tap to restart', { level: 'warning', onTap: restart })
  const banner = page.getByRole('button', { name: 'Tap to restart' })
  await userEvent.click(banner)
  expect(restart).toHaveBeenCalledOnce()
  await expect.element(banner).not.toBeInTheDocument()
})
