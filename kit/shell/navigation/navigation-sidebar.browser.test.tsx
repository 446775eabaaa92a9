/*
 * Checks how the sidebar opens, closes and marks its selection, in a browser. `showSidebar` puts
 * it beside a button that fills the rest of the page, so a press that gets through to the page is
 * noticed. The tests compare `width`, what the pane covers, with `room`, what the layout gives up
 * for it: they are equal when the app opens the sidebar, and differ when it lies over the page.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { texts } from '../../gallery/texts.ts'
import { dropStrayPresses } from '../../gestures/stray-presses.ts'
import { BaseNavigator } from '../../routes/base-navigator.tsx'
import { takeEscape } from '../../routes/escape-key.ts'
import { show } from '../../testing/show.tsx'
import { NavigationSidebar } from './navigation-sidebar.tsx'

const destinations = ['Connect', 'Locations', 'Store', 'Me'].map((label) => ({
  icon: <i />,
  label,
}))
/**
 * Shared by the tests of this file, so a test that counts calls has to clear them first.
 */
const select = vi.fn()
const pressPage = vi.fn()

function showSidebar(selectedIndex: number, expanded: boolean, onToggle?: () => void) {
  show(
    <div style={{ position: 'fixed', inset: 0, display: 'flex' }}>
      <NavigationSidebar
        destinations={destinations}
        selectedIndex={selectedIndex}
        onDestinationSelected={select}
        expanded={expanded}
        onToggle={onToggle}
      />
      <button type="button" id="page" style={{ flex: 1 }} onClick={pressPage} />
    </div>,
  )
}

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!
/**
 * Returns a function, so that `expect.poll` can measure again on each try.
 */
const widthOf = (selector: string) => () => find(selector).offsetWidth
const width = widthOf('.pane')
const room = widthOf('.navigation-sidebar')

test('makes room for its labels when the app opens it', async () => {
  const toggle = vi.fn()
  showSidebar(0, false, toggle)
  expect([width(), room()]).toEqual([48, 48])
  await userEvent.click(page.getByRole('button', { name: texts.showMore }))
  expect(toggle).toHaveBeenCalledOnce()
  // The spy changes nothing itself, so this plays the part of the app that answers the toggle.
  showSidebar(0, true, toggle)
  await expect.poll(() => [width(), room()]).toEqual([220, 220])
})

/**
 * Each key completes the name of a test below.
 */
const waysOut: Record<string, () => Promise<void>> = {
  'a double click beside it': () =>
    userEvent.dblClick(document.body, { position: { x: 300, y: 200 } }),
  Escape: () => userEvent.keyboard('{Escape}'),
  'its button': () => userEvent.click(page.getByRole('button', { name: texts.showLess })),
  'a destination': () => userEvent.click(page.getByRole('button', { name: 'Store' })),
  'the keyboard, which goes on to the page,': async () => {
    // The focus starts on the button that opened the sidebar. Four steps go through the
    // destinations, and the next one leaves for the page.
    for (const _ of destinations) await userEvent.tab()
    await userEvent.tab()
  },
}
test.each(Object.keys(waysOut))('otherwise opens over the page until %s closes it', async (way) => {
  // `dropStrayPresses` would drop a second press of the same button so soon.
  if (way !== 'its button') onTestFinished(dropStrayPresses())
  select.mockClear()
  pressPage.mockClear()
  showSidebar(0, false)
  await userEvent.click(page.getByRole('button', { name: texts.showMore }))
  await expect.poll(width).toBe(220)
  expect(room()).toBe(48)
  await waysOut[way]!()
  await expect.poll(width).toBe(48)
  // Store is at index 2. The other ways out must not select anything.
  expect(select.mock.calls).toEqual(way === 'a destination' ? [[2]] : [])
  // The second click of the double click comes when the first may have closed the sidebar already,
  // and must not reach the page either.
  expect(pressPage).not.toHaveBeenCalled()
})

test('closes before the sheet that it covers', async () => {
  const navigator = new BaseNavigator()
  onTestFinished(takeEscape(navigator))
  void navigator.open('sheet', () => 'Chat', String)
  showSidebar(0, false)
  await userEvent.click(page.getByRole('button', { name: texts.showMore }))
  // The first Escape is used up by the sidebar, and only the second gets to the sheet.
  await userEvent.keyboard('{Escape}')
  await expect.poll(width).toBe(48)
  expect(navigator.top.kind).toBe('sheet')
  await userEvent.keyboard('{Escape}')
  expect(navigator.top.kind).toBe('page')
})

test('marks the destination that is shown', async () => {
  // Compares middles, because the mark and its button needn't be equally tall.
  const middleOf = (element: Element) => {
    const { top, height } = element.getBoundingClientRect()
    return top + height / 2
  }
  showSidebar(0, true, () => {})
  // Goes from 0 down to 3 and then up to 1, so the mark is tried in both directions.
  for (const index of [3, 1]) {
    showSidebar(index, true, () => {})
    const mark = find('.selection-mark')
    const middle = middleOf(find('[aria-current="page"]'))
    await expect.poll(() => [middleOf(mark), mark.clientHeight]).toEqual([middle, 16])
  }
})
