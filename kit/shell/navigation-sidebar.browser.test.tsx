/*
 * Renders the sidebar beside a button that fills the rest of the window, and measures both the
 * visible pane and the room it takes from the page. With `onToggle` the app decides whether it is
 * expanded, so a test renders it again with the new value. Without it the sidebar opens by itself
 * and lies over the page. Widths and positions are polled where they may still be moving.
 */
import { flushSync } from 'react-dom'
import { createRoot, type Root } from 'react-dom/client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { texts } from '../gallery/texts.ts'
import { Theme } from '../theme/theme.tsx'
import { defaultTheme } from '../theme/theme-data.ts'
import { NavigationSidebar } from './navigation-sidebar.tsx'
import { UiLocalizationsScope } from './ui-localizations.ts'

let place: HTMLElement
let root: Root
// The container covers the window as a flex row, so the page's button begins where the sidebar's
// room ends.
beforeEach(() => {
  place = document.body.appendChild(document.createElement('main'))
  place.style.cssText = 'position: fixed; inset: 0; display: flex'
  root = createRoot(place)
})
afterEach(() => {
  // Unmounted while still in the document, so that cleanups find their elements in place.
  root.unmount()
  place.remove()
})

/**
 * The order counts: Store has the index 2, which a test below expects to be selected.
 */
const destinations = ['Connect', 'Locations', 'Store', 'Me'].map((label) => ({
  icon: <i />,
  label,
}))
const select = vi.fn()
const pressPage = vi.fn()

function show(selectedIndex: number, expanded: boolean, onToggle?: () => void) {
  // Renders before it returns, so the caller can measure on its next line. Another call updates
  // the same root and keeps the sidebar's state.
  flushSync(() =>
    root.render(
      <Theme data={defaultTheme()}>
        <UiLocalizationsScope value={texts}>
          <NavigationSidebar
            destinations={destinations}
            selectedIndex={selectedIndex}
            onDestinationSelected={select}
            expanded={expanded}
            onToggle={onToggle}
          />
          <button type="button" id="page" style={{ flex: 1 }} onClick={pressPage} />
        </UiLocalizationsScope>
      </Theme>,
    ),
  )
}

/**
 * Returns a function, so that `expect.poll` can measure again until the width fits.
 */
const widthOf = (selector: string) => () => place.querySelector<HTMLElement>(selector)!.offsetWidth
const width = widthOf('.pane')
const room = widthOf('.navigation-sidebar')

test('makes room for its labels when the app opens it', async () => {
  const toggle = vi.fn()
  show(0, false, toggle)
  expect([width(), room()]).toEqual([48, 48])
  await userEvent.click(page.getByRole('button', { name: texts.showMore }))
  // The press merely reports to the app, and the sidebar gets its room when `expanded` is passed
  // as true.
  expect(toggle).toHaveBeenCalledOnce()
  show(0, true, toggle)
  await expect.poll(room).toBe(220)
  expect(width()).toBe(220)
})

/**
 * The keys complete the test's title. The press at 300 lies to the right of the open pane, which
 * is 220 wide.
 */
const waysOut: Record<string, () => Promise<void>> = {
  'a press beside it': () => userEvent.click(place, { position: { x: 300, y: 200 } }),
  Escape: () => userEvent.keyboard('{Escape}'),
  'its button': () => userEvent.click(page.getByRole('button', { name: texts.showLess })),
  'a destination': () => userEvent.click(page.getByRole('button', { name: 'Store' })),
  'the keyboard, which goes on to the page,': async () => {
    // One tab for each destination, and then one more to leave the sidebar.
    for (const _ of destinations) await userEvent.tab()
    await userEvent.tab()
  },
}
test.each(Object.keys(waysOut))('otherwise opens over the page until %s closes it', async (way) => {
  // The mocks are shared by all cases, so calls from an earlier one would be counted here.
  select.mockClear()
  pressPage.mockClear()
  show(0, false)
  await userEvent.click(page.getByRole('button', { name: texts.showMore }))
  await expect.poll(width).toBe(220)
  // The pane has grown to 220 while the page has given up no more than the closed width.
  expect(room()).toBe(48)
  await waysOut[way]!()
  await expect.poll(width).toBe(48)
  expect(select.mock.calls).toEqual(way === 'a destination' ? [[2]] : [])
  // The press that closes the sidebar must not also press the page's button under it.
  expect(pressPage).not.toHaveBeenCalled()
})

test('marks the destination that is shown', async () => {
  const middleOf = (element: Element) => {
    const { top, height } = element.getBoundingClientRect()
    return top + height / 2
  }
  show(0, true, () => {})
  // Goes down to the last item and then back up, so that the mark is checked in both directions.
  for (const index of [3, 1]) {
    show(index, true, () => {})
    const mark = place.querySelector('.selection-mark')!
    const chosen = place.querySelector('[aria-current="page"]')!
    // Middles are compared because the mark, 16 pixels high, needn't be as high as its item.
    await expect.poll(() => middleOf(mark)).toBe(middleOf(chosen))
    expect(mark.getBoundingClientRect().height).toBe(16)
  }
})
