/*
 * Covers a polling page in several ways and uncovers it again, checking its text and the number of
 * polls after each step. The count is never reset, so the steps depend on their order.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { Navigator } from '../../../kit/routes/navigator.tsx'
import { showSheet } from '../../../kit/sheets/show-sheet.tsx'
import { appVisibleProvider } from '../../state/global-state.ts'
import { showInWindow } from '../testing/show-in-window.tsx'
import { useActivePolling, useCanPoll } from './active-polling.ts'

test('a page asks only while it can be seen, and at once when it is seen again', async () => {
  // A poll that never ends, so that each call means a new start of the polling.
  const poll = vi.fn(() => new Promise<void>(() => {}))
  function Order() {
    useActivePolling('Order', poll)
    return <p>{useCanPoll() ? 'asking' : 'resting'}</p>
  }
  const tab = new BaseNavigator()
  const { state, navigator } = await showInWindow(
    'wide',
    <Navigator navigator={tab}>
      <Order />
    </Navigator>,
  )
  const expectIt = async (word: string, runs: number) => {
    await expect.element(page.getByText(word)).toBeInTheDocument()
    await expect.poll(() => poll).toHaveBeenCalledTimes(runs)
  }
  await expectIt('asking', 1)
  // A page pushed in the tab's own navigator stops the polling, and so does one pushed in the
  // navigator from `showInWindow`. The expected counts are 1 and 2, then 2 and 3.
  for (const [index, over] of [tab, navigator].entries()) {
    void over.push(() => null)
    await expectIt('resting', 1 + index)
    await over.goBack()
    await expectIt('asking', 2 + index)
  }
  state.notifier(appVisibleProvider).set(false)
  await expectIt('resting', 3)
  // The sheet opens while the app is hidden, yet polling resumes afterwards: a sheet doesn't count
  // as a cover.
  void showSheet(navigator, () => null)
  state.notifier(appVisibleProvider).set(true)
  await expectIt('asking', 4)
})
