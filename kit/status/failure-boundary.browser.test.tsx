/*
 * Checks that a component that throws takes down only what its boundary holds: a page, sheet or
 * dialog gives way to a view with a Retry button, while a failed menu or frame takes its route
 * with it. `Fragile` throws whenever it renders while `isBroken` is true, and a test raises the
 * flag directly or by a click on the component. A retry succeeds only if the flag was lowered
 * before, so the order of flag, drawing and click decides each outcome.
 */
import { useReducer } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { BannerHost } from '../banners/banner-host.tsx'
import { BannerQueue } from '../banners/banner-queue.ts'
import { Tooltip } from '../controls/tooltip.tsx'
import { showFloatingDialog } from '../dialogs/show-floating-dialog.tsx'
import { PopupAnchor } from '../popups/popup-anchor.tsx'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import { showSheet } from '../sheets/show-sheet.tsx'
import { frames } from '../testing/frames.ts'
import { show } from '../testing/show.tsx'
import { FailureBoundary, type FailureViewProps, PageFailureScope } from './failure-boundary.tsx'

let isBroken: boolean
let navigator: BaseNavigator
beforeEach(() => {
  isBroken = false
  navigator = new BaseNavigator()
})

/**
 * The flag lies outside of React, so changing it draws nothing. The click therefore also counts up
 * a reducer, and the error comes in the rendering that follows, where a boundary can catch it; one
 * thrown in the click handler would pass it by.
 */
function Fragile() {
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)
  if (isBroken) throw new Error('Broken')
  const breakIt = () => {
    isBroken = true
    drawAgain()
  }
  return (
    <button type="button" onClick={breakIt}>
      Whole
    </button>
  )
}

/**
 * Passes `autoFocus` on to a real button, so that `document.activeElement` shows what the boundary
 * asked for.
 */
const Failure = ({ onRetry, autoFocus }: FailureViewProps) => (
  <button type="button" autoFocus={autoFocus} onClick={onRetry}>
    Retry
  </button>
)

const showOver = (first = <p>First</p>) =>
  show(
    <PageFailureScope value={Failure}>
      <Navigator navigator={navigator}>{first}</Navigator>
    </PageFailureScope>,
  )

test.each([
  ['page', () => navigator.push(() => <Fragile />)],
  ['sheet', () => showSheet(navigator, () => <Fragile />)],
  ['dialog', () => showFloatingDialog(navigator, () => <Fragile />)],
])('a %s that fails can be tried again, and left, by the keyboard', async (_, open) => {
  showOver()
  const closed = open()
  const retry = page.getByRole('button', { name: 'Retry' })
  await page.getByText('Whole').click()
  await expect.element(retry).toBeVisible()
  // Nothing was retried yet, so the boundary passes `autoFocus` as false: the focus has to reach
  // the button in another way.
  expect(document.activeElement?.textContent, 'who has the keyboard').toBe('Retry')
  // The flag is still up, so this retry fails within the boundary's `flushSync`, while
  // `wasRetried` is true, and the view comes back with `autoFocus`.
  await retry.click()
  await expect.element(retry, { message: 'it has failed again' }).toHaveFocus()
  isBroken = false
  // Enter goes to whatever has the focus, so this works only if the second failure left it on
  // Retry.
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Whole')).toBeVisible()

  await page.getByText('Whole').click()
  await expect.element(retry).toBeVisible()
  await navigator.goBack()
  // Going back ends a failed route like a whole one: its promise resolves to null.
  expect(await closed).toBe(null)
  await expect.element(retry).not.toBeInTheDocument()
})

test('a failure long after a retry leaves the focus where the person is', async () => {
  const draw = () =>
    show(
      <>
        <FailureBoundary view={Failure}>
          <Fragile />
        </FailureBoundary>
        <button type="button">Disconnect</button>
      </>,
    )
  // Raised before the first drawing, so the boundary starts out with its failure view.
  isBroken = true
  draw()
  isBroken = false
  await page.getByText('Retry').click()
  await expect.element(page.getByText('Whole')).toBeVisible()
  const disconnect = page.getByText('Disconnect').element() as HTMLElement
  disconnect.focus()
  isBroken = true
  // Drawing again is what makes `Fragile` see the flag. The earlier retry has set `wasRetried`
  // back to false by now, so the new Retry button comes without `autoFocus` and the focus stays on
  // Disconnect.
  draw()
  expect(page.getByText('Retry').query()).not.toBe(null)
  expect(document.activeElement).toBe(disconnect)
})

test('a first page that fails leaves what is open over it', async () => {
  isBroken = true
  showOver(<Fragile />)
  // The flag is still up, but the second page doesn't contain `Fragile`; the failure below must
  // not keep it from opening or closing.
  void navigator.push(() => 'Second')
  await expect.element(page.getByText('Second')).toBeVisible()
  await navigator.goBack()
  isBroken = false
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.element(page.getByText('Whole')).toBeVisible()
})

test('a menu, a tooltip, a banner or a frame that fails is not there, and costs nothing else', async () => {
  // React throws when it is to render a plain object as a child, so this label fails wherever it
  // is drawn as text.
  const undrawable = {} as string
  const banners = new BannerQueue()
  const items = [{ label: undrawable, onTap: () => {} }]
  showOver(
    <>
      <PopupAnchor items={items}>
        <button type="button">Menu</button>
      </PopupAnchor>
      <Tooltip message={undrawable}>
        <button type="button">Hint</button>
      </Tooltip>
      <BannerHost banners={banners} />
    </>,
  )
  // A menu that never opened would also leave a single route, so the spy proves that each press
  // did open one.
  const open = vi.spyOn(navigator, 'open')
  // The second press shows that the failed menu left its anchor usable.
  for (const time of ['first', 'second']) {
    open.mockClear()
    await page.getByText('Menu').click()
    await frames(2)
    expect(open, `the ${time} press`).toHaveBeenCalled()
    expect(navigator.routes).toHaveLength(1)
  }
  await page.getByText('Hint').hover()
  banners.show(undrawable, 'info')
  const frame = () => <Fragile />
  void navigator.open('sheet', () => 'Content', frame)
  navigator.top.presence.jumpTo(1)
  await page.getByText('Whole').click()
  await frames(2)
  expect(navigator.routes, 'after a frame that failed while it was open').toHaveLength(1)
  // The click above left the flag up, so this frame fails in its first rendering, before it was
  // ever shown whole.
  void navigator.open('sheet', () => 'Content', frame)
  await frames(2)
  expect(navigator.routes, 'after a frame that failed at once').toHaveLength(1)
  // The button shares its page with the tooltip and the banners, so it is still there only if
  // their errors went no further.
  expect(page.getByText('Menu').query()).not.toBe(null)
})
