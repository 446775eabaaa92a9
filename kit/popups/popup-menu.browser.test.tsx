/*
 * Runs the menu in a real browser, from the press on its button to the action of the picked row,
 * with fingers, mice and keys. `showPage` builds the usual page, and the tests poll until the
 * navigator has settled, since opening and closing take time. Rows and the page around the button
 * write into `done`, which shows what ran and in which order. `navigator` and `done` are renewed
 * before each test, whereas `commits` is zeroed by the test that reads it.
 */
import { Profiler } from 'react'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { followFocusKeys } from '../focus/focus-moved-by-key.ts'
import { finger } from '../gestures/testing/finger.ts'
import { mouse } from '../gestures/testing/mouse.ts'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import { historyDepth, untilHistoryRests } from '../routes/testing/history.ts'
import { frames } from '../testing/frames.ts'
import { show } from '../testing/show.tsx'
import { showAnchoredPopup } from './anchored-popup.tsx'
import { MenuState } from './menu-state.ts'
import { PopupAnchor } from './popup-anchor.tsx'
import { PopupMenu } from './popup-menu.tsx'
import type { PopupMenuItem } from './popup-menu-item.ts'

/**
 * Hides the browser's global of the same name throughout the module, which is why the vibration is
 * spied on through `window.navigator`.
 */
let navigator: BaseNavigator
/** Which actions have run, and whether the menu was still shown at that time. */
let done: string[]
let commits: number

const row = (label: string, more?: Partial<PopupMenuItem>): PopupMenuItem => ({
  label,
  // The popup is looked up when the action runs, not when the row is made: "Copy" means that the
  // popup had already left the document, "Copy while open" that it had not.
  onTap: () => done.push(document.querySelector('.popup') ? `${label} while open` : label),
  ...more,
})

const items = [
  row('Copy'),
  { label: 'Paste' },
  row('System', { keepOpen: true, checked: false, section: { title: 'Show' } }),
  { label: 'Sort', children: [row('Name'), row('Time')] },
]

/**
 * A `height` above 0 makes the page longer, so that the list can scroll. A click that reaches the
 * padded box adds "page" to `done`.
 */
async function showPage({ rows = items, height = 0, disabled = false } = {}) {
  show(
    <Profiler id="page" onRender={() => commits++}>
      <Navigator navigator={navigator}>
        <div id="list" style={{ height: '100%', overflow: 'auto' }}>
          <div style={{ height: 300 + height, padding: 40 }} onClick={() => done.push('page')}>
            <PopupAnchor items={rows}>
              <button type="button" disabled={disabled} style={{ marginLeft: 200, height: 44 }}>
                More
              </button>
            </PopupAnchor>
          </div>
        </div>
      </Navigator>
    </Profiler>,
  )
  await untilHistoryRests()
}

beforeEach(() => {
  navigator = new BaseNavigator()
  done = []
  onTestFinished(followFocusKeys())
})

/**
 * Takes the last match, because an open submenu repeats the label of its row at its head, and its
 * card comes later in the document than the row.
 */
const named = (text: string) =>
  [...document.querySelectorAll<HTMLElement>('button:not(.popup-picture *)')].findLast(
    ({ textContent }) => textContent === text,
  )!
const centreOf = (text: string): [number, number] => {
  const { x, y, width, height } = named(text).getBoundingClientRect()
  return [x + width / 2, y + height / 2]
}
const opened = () => expect.poll(() => navigator.depth > 0 && navigator.top.isSettled).toBe(true)
/**
 * Waits for the closed popup's route to be dropped. The depth wouldn't do: it is 0 already while
 * the popup is still closing.
 */
const gone = () => expect.poll(() => navigator.routes.length).toBe(1)
const cards = () => document.querySelectorAll('[role=menu]').length
const focused = () => document.activeElement?.textContent
const tap = async (text: string) => {
  await finger.press(...centreOf(text))
  await finger.lift()
}

test.each([
  ['finger', tap],
  ['mouse', (text: string) => userEvent.click(named(text))],
])('a %s opens it and picks a row, whose action runs once it has returned', async (_, press) => {
  await showPage()
  await press('More')
  await opened()
  expect(named('More').ariaExpanded).toBe('true')
  await press('System')
  await expect.element(page.getByRole('menuitemcheckbox', { name: 'System' })).toBeChecked()
  await press('Copy')
  await gone()
  // "System" has `keepOpen`, so its action runs on the tap with the popup in place; "Copy" is
  // handed to `onPicked` and runs after the popup has left.
  await expect.poll(() => done).toEqual(['System while open', 'Copy'])
  expect(focused()).toBe('More')
  expect(getComputedStyle(named('More')).opacity).toBe('1')
})

test('the finger that opened it slides on, rests on a submenu and picks where it is lifted', async () => {
  // The extra height lets the list scroll, so the `scrollTop` of 0 at the end shows that the slide
  // was not taken for a scroll.
  await showPage({ height: 2000 })
  await finger.press(...centreOf('More'))
  await opened()
  await finger.moveTo(...centreOf('Sort'))
  await expect.poll(cards).toBe(2)
  // The rows of the submenu move until it has unfolded fully, so the centre of "Time" is read only
  // after that.
  await expect.poll(() => getComputedStyle(named('Time')).getPropertyValue('--unfold')).toBe('1')
  const [x, y] = centreOf('Time')
  await finger.moveTo(x, y)
  await expect.poll(() => named('Time').dataset.held).toBe('true')
  // If the card took the finger to be beyond its edges, it would be dragged along.
  await frames(12)
  expect(Math.abs(centreOf('Time')[1] - y)).toBeLessThan(1)
  await finger.lift()
  await expect.poll(() => done).toEqual(['Time'])
  expect(document.querySelector('#list')!.scrollTop).toBe(0)
})

test.each([
  ['finger', finger],
  ['mouse', mouse],
])('a %s that presses its button again while it closes opens it again', async (_, hand) => {
  await showPage()
  const click = async (x: number, y: number) => {
    await hand.press(x, y)
    await hand.lift()
  }
  const place = centreOf('More')
  await click(...place)
  await opened()
  await click(10, 350)
  // Waiting for `gone()` here would miss the case: the next press has to come while the former
  // popup is still closing, when `open` cuts that animation short and shows a new popup.
  await expect.poll(() => navigator.depth).toBe(0)
  await click(...place)
  expect(navigator.depth).toBe(1)
  await opened()
  await click(...centreOf('Copy'))
  await gone()
  await expect.poll(() => done).toEqual(['Copy'])
  expect(focused()).toBe('More')
  expect(getComputedStyle(named('More')).opacity).toBe('1')
})

test('in a list, a click that slips a little still opens it', async () => {
  await showPage({ height: 2000 })
  // However slow the machine is, the press has not lasted long enough.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const [x, y] = centreOf('More')
  await mouse.press(x, y)
  await mouse.moveTo(x + 3, y)
  await mouse.lift()
  vi.useRealTimers()
  await opened()
})

test('a double click only opens it, and a press beside its navigator closes it', async () => {
  await showPage()
  const { x, y } = named('More').getBoundingClientRect()
  // Events with fixed timestamps, so that a slow machine doesn't lengthen the press.
  const press = (type: string, timeStamp: number) => {
    const place = { clientX: x + 5, clientY: y + 20, bubbles: true }
    const event = new PointerEvent(type, { ...place, isPrimary: true, pointerType: 'mouse' })
    Object.defineProperty(event, 'timeStamp', { value: timeStamp })
    document.elementFromPoint(place.clientX, place.clientY)!.dispatchEvent(event)
  }
  press('pointerdown', 0)
  press('pointerup', 80)
  await opened()
  press('pointerdown', 200)
  // This lift comes 280 ms after the first press and 0 px from it, within the 500 ms and 8 px that
  // `isPartOfOpening` allows a mouse, so it picks nothing.
  press('pointerup', 280)
  expect(navigator.depth).toBe(1)
  document.body.dispatchEvent(new PointerEvent('pointerdown'))
  await gone()
  expect(done).toEqual([])
})

test('one that is not modal keeps clear of a region, and leaves the page its focus and its presses', async () => {
  await showPage()
  named('More').focus()
  const open = async () => {
    const menu = new MenuState(items.slice(0, 2))
    showAnchoredPopup(
      navigator,
      (close) => <PopupMenu menu={menu} label="Here" onPicked={close} />,
      {
        anchor: () => new DOMRect(60, 210),
        placement: 'belowPoint',
        avoid: new DOMRect(0, 200, 300, 20),
        modal: false,
        elevated: false,
      },
    )
    await opened()
  }
  await open()
  const { left, bottom } = document.querySelector('.popup')!.getBoundingClientRect()
  // The point at y 210 lies within the region from 200 to 220, so the menu goes above it: its
  // bottom is at 200 - 8 = 192, its left edge at the point's x, 60.
  expect([left, bottom]).toEqual([60, 192])
  await mouse.press(...centreOf('Copy'))
  expect(focused()).toBe('More')
  await mouse.lift()
  await gone()
  await open()
  await mouse.press(10, 300)
  await mouse.lift()
  await gone()
  // Unlike in a modal menu, the action runs with the popup still shown, and the press that closes
  // the second popup also reaches the page.
  expect(done).toEqual(['Copy while open', 'page'])
})

test('a disabled row, a tap beside it and a disabled button do nothing', async () => {
  await showPage()
  await tap('More')
  await opened()
  await tap('Paste')
  expect(navigator.depth).toBe(1)
  await finger.press(10, 350)
  await finger.lift()
  await gone()
  await showPage({ disabled: true })
  await tap('More')
  expect([navigator.depth, done]).toEqual([0, []])
})

test('keys go through it, and the way back folds a submenu first', async () => {
  await showPage()
  await userEvent.keyboard('{Tab}{Enter}')
  await expect.poll(focused).toBe('Copy')
  await userEvent.keyboard('{ArrowUp}{ArrowRight}')
  await expect.poll(focused).toBe('Name')
  await expect.poll(historyDepth).toBe(2)
  history.back()
  await expect.poll(cards).toBe(1)
  expect(focused()).toBe('Sort')
  await userEvent.keyboard('{Escape}')
  await gone()
  expect(focused()).toBe('More')
  // Sent without waiting in between: Enter opens the menu, End goes to "Sort", Enter unfolds it,
  // the down key goes from "Name" to "Time" and Enter picks.
  await userEvent.keyboard('{Enter}{End}{Enter}{ArrowDown}{Enter}')
  await expect.poll(() => done).toEqual(['Time'])
})

test('a long menu shows its checked row, and a finger scrolls it without picking', async () => {
  await showPage({
    rows: Array.from({ length: 20 }, (_, at) => row(`${at}`, { checked: at === 12 })),
  })
  await tap('More')
  await opened()
  const list = document.querySelector('[role=menu]')!
  expect([list.clientHeight, list.scrollTop]).toEqual([330, 396])
  const [x, y] = centreOf('10')
  await finger.draw({ x, y }, { x, y: y + 150 })
  await finger.lift()
  expect(list.scrollTop).toBeLessThan(396)
  expect(navigator.depth).toBe(1)
})

test('a submenu that is too long begins with its own row for a finger, and with the checked one for keys', async () => {
  const children = Array.from({ length: 30 }, (_, at) => row(`${at}`, { checked: at === 28 }))
  await showPage({ rows: [{ label: 'Lines', children }] })
  await tap('More')
  await opened()
  await tap('Lines')
  await expect.poll(cards).toBe(2)
  const list = () => named('28').closest('[role=menu]')!
  expect(list().scrollHeight).toBeGreaterThan(list().clientHeight)
  expect(list().scrollTop).toBe(0)
  await userEvent.keyboard('{Escape}')
  await expect.poll(cards).toBe(1)
  await userEvent.keyboard('{ArrowDown}{ArrowRight}')
  // After keys, `focusTopCard` picks the checked row; after the tap above it focused the card
  // itself, and the list stayed at its top.
  await expect.poll(focused).toBe('28')
  expect(list().scrollTop).toBeGreaterThan(0)
})

test('no component is drawn for a frame of the morph', async () => {
  await showPage()
  named('More').click()
  await expect.poll(() => navigator.top.presence.value).toBeGreaterThan(0)
  // Opening itself draws components, so counting starts once the morph is under way; from then
  // until it settles, its frames have to reach the DOM without React.
  commits = 0
  await opened()
  expect(commits).toBe(0)
})

test('a finger feels each row that it can pick', async () => {
  await showPage()
  await tap('More')
  await opened()
  const vibrate = vi.spyOn(window.navigator, 'vibrate')
  onTestFinished(() => vibrate.mockRestore())
  await finger.press(...centreOf('System'))
  for (const text of ['Paste', 'Copy']) await finger.moveTo(...centreOf(text))
  await expect.poll(() => named('Copy').dataset.held).toBe('true')
  await finger.lift()
  expect(vibrate).toHaveBeenCalledOnce()
})

test('it goes with its button when the window gets too narrow for the tab’s own navigator', async () => {
  const tab = new BaseNavigator()
  const page = (
    <PopupAnchor items={items}>
      <button type="button">More</button>
    </PopupAnchor>
  )
  // The anchor opens its menu on the navigator of its own route, here `tab`. The second `show`
  // takes `tab` away and mounts the button afresh under the outer navigator, which must end up
  // without the popup.
  show(
    <Navigator navigator={navigator}>
      <Navigator navigator={tab}>{page}</Navigator>
    </Navigator>,
  )
  await untilHistoryRests()
  named('More').click()
  await expect.poll(cards).toBe(1)
  show(<Navigator navigator={navigator}>{page}</Navigator>)
  await expect.poll(() => [cards(), navigator.routes.length, navigator.depth]).toEqual([0, 1, 0])
})
