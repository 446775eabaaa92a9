/*
 * Checks that a button which becomes disabled while focused keeps the focus and still takes on the
 * look of a disabled one.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { TextButton } from '../controls/button.tsx'
import { show } from '../testing/show.tsx'
import { AlertActions } from './alert-actions.tsx'

test('an answer that is at work looks disabled, though it keeps the focus', async () => {
  const showAnswers = (isAtWork: boolean) =>
    show(
      <>
        <AlertActions>
          <TextButton disabled={isAtWork}>Update</TextButton>
        </AlertActions>
        <AlertActions>
          <TextButton disabled>Never</TextButton>
        </AlertActions>
      </>,
    )
  showAnswers(false)
  // The click gives Update the focus, without which it would simply be disabled.
  await page.getByRole('button', { name: 'Update' }).click()
  showAnswers(true)

  const [update, never] = document.querySelectorAll('button')
  const lookOf = (button: Element) => {
    const { color, backgroundColor } = getComputedStyle(button)
    return [color, backgroundColor]
  }
  // Never is truly disabled from the start and serves as the model. Polling allows for colours
  // that change gradually.
  await expect.poll(() => lookOf(update!)).toEqual(lookOf(never!))
  expect(document.activeElement).toBe(update)
})
