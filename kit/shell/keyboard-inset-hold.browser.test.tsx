/*
 * Lowers the browser window in place of an on-screen keyboard and measures a page and the sheet
 * over it, in one sequence whose steps build on each other.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import { showSheet } from '../sheets/show-sheet.tsx'
import { show } from '../testing/show.tsx'
import { ViewScope } from './view-scope.ts'

test('a keyboard for a sheet leaves the page below alone, and first takes the empty room of the sheet', async () => {
  const { innerWidth: width, innerHeight: height } = window
  // No keyboard is assumed while `maxTouchPoints` is 0, and the page below would then shrink with
  // the window.
  const touchScreen = vi.spyOn(window.navigator, 'maxTouchPoints', 'get').mockReturnValue(1)
  onTestFinished(async () => {
    touchScreen.mockRestore()
    await page.viewport(width, height)
  })
  const raiseKeyboard = async (inset: number) => {
    // Listens before the viewport changes, so that the event can't be missed.
    const resized = new Promise((resolve) => addEventListener('resize', resolve, { once: true }))
    await page.viewport(400, 800 - inset)
    await resized
  }
  // The full 800 pixels are set before the page is shown, since the size at that moment is what
  // later ones are measured against.
  await raiseKeyboard(0)
  const navigator = new BaseNavigator()
  show(
    <ViewScope value="mobile">
      <Navigator navigator={navigator}>
        <input aria-label="Search" />
      </Navigator>
    </ViewScope>,
  )
  const search = document.querySelector('input')!
  const pageHeight = () => search.parentElement!.offsetHeight
  const sheetTop = () => Math.round(page.getByRole('dialog').element().getBoundingClientRect().top)
  void showSheet(navigator, () => <textarea style={{ height: 300, boxSizing: 'border-box' }} />)
  await expect.poll(sheetTop).toBe(350)

  await raiseKeyboard(100)
  expect(pageHeight(), 'while nobody writes it is the window that gets lower').toBe(700)
  await raiseKeyboard(0)
  document.querySelector('textarea')!.focus()
  await raiseKeyboard(70)
  // With 730 pixels left, 380 lie below the sheet's top at 350, enough for the textarea's 300.
  // With 500 left the top has to rise to 500 - 300 = 200.
  expect([pageHeight(), sheetTop()]).toEqual([800, 350])
  await raiseKeyboard(300)
  expect([pageHeight(), sheetTop()]).toEqual([800, 200])

  await navigator.goBack()
  await expect.poll(() => search.closest('[inert]')).toBe(null)
  // Focus fires `focusin`, which drops the held height at once, so the next line needs no polling.
  search.focus()
  expect(pageHeight()).toBe(500)
})
