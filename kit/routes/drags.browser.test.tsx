/*
 * Runs the same drags on four kinds of routes: a page, a bottom sheet, a side sheet and a page
 * grown out of a row. Each kind names the place to which it is dragged away and how it is opened,
 * so that the shared tests needn't know its direction. The tests after them cover how drags get
 * along with scrolling, text selection, clicks, keys and the focus. Every test starts with a new
 * navigator in an app of 400 by 640 pixels.
 */
import type { ReactNode } from 'react'
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { showFloatingDialog } from '../dialogs/show-floating-dialog.tsx'
import { dropStrayPresses } from '../gestures/stray-presses.ts'
import { finger } from '../gestures/testing/finger.ts'
import { mouse } from '../gestures/testing/mouse.ts'
import { dragWithMouse } from '../scroll/drag-with-mouse.ts'
import { showSheet } from '../sheets/show-sheet.tsx'
import { SideSheet } from '../sheets/side-sheet.tsx'
import { ViewScope } from '../shell/view-scope.ts'
import { show } from '../testing/show.tsx'
import { BaseNavigator } from './base-navigator.tsx'
import { ContainerPage } from './container/container-page.tsx'
import { Navigator } from './navigator.tsx'
import { PopGuard } from './pop-guard.tsx'

let navigator: BaseNavigator
beforeEach(() => {
  navigator = new BaseNavigator()
  show(
    <ViewScope value="mobile">
      <div
        ref={(app) => dragWithMouse(app!)}
        style={{ position: 'fixed', inset: 0, width: 400, height: 640 }}
      >
        <Navigator navigator={navigator}>
          <div id="holder">
            <p>Row</p>
          </div>
        </Navigator>
      </div>
    </ViewScope>,
  )
})

/**
 * Both ways from here are 310 pixels long, to the right or down.
 */
const from = { x: 80, y: 320 }
const aside = { x: 390, y: 320 }
const down = { x: 80, y: 630 }

const kinds = {
  page: { away: aside, open: (view: () => ReactNode) => navigator.push(view) },
  'bottom sheet': { away: down, open: (view: () => ReactNode) => showSheet(navigator, view) },
  'side sheet': {
    away: aside,
    open: (view: () => ReactNode) =>
      navigator.open('sheet', view, (content) => <SideSheet allowDragBack>{content}</SideSheet>),
  },
  'grown page': {
    away: down,
    open: (view: () => ReactNode) =>
      navigator.open('page', view, (content) => (
        <ContainerPage holder={document.getElementById('holder')!}>{content}</ContainerPage>
      )),
  },
}

/**
 * Waits until the route has come to rest, as a drag during the transition would start from another
 * presence.
 */
async function open(kind: keyof typeof kinds, content: ReactNode = null) {
  // Not awaited, because the promise only ends when the route closes.
  void kinds[kind].open(() => content)
  const route = navigator.top
  await expect.poll(() => route.isSettled).toBe(true)
  return route
}

describe.each(Object.keys(kinds) as (keyof typeof kinds)[])('a %s', (kind) => {
  const { away } = kinds[kind]

  test('that is closed under a finger leaves, whatever the finger does then', async () => {
    const route = await open(kind)
    // Goes a quarter of the way: for a page, from x = 80 to 157.5, at the same height.
    await finger.draw(from, { x: (3 * from.x + away.x) / 4, y: (3 * from.y + away.y) / 4 })
    await expect.poll(() => route.isSettled).toBe(false)
    route.close(null)
    // The finger returns to where it began, which would bring an open route back. One that is
    // leaving must ignore it.
    await finger.moveTo(from.x, from.y)
    await finger.lift()
    await expect.poll(() => navigator.routes).toHaveLength(1)
  })

  test('comes back when a dialog has opened during the drag, and else goes with a mouse too', async () => {
    const route = await open(kind)
    await finger.draw(from, away)
    // The dialog opens while the finger is still down, so the release must not close the route
    // under it, however far it was dragged.
    void showFloatingDialog(navigator, () => 'Question')
    await expect.element(page.getByText('Question')).toBeVisible()
    await finger.lift()
    await expect.poll(() => route.isSettled).toBe(true)
    // The route and the dialog are both still open.
    expect(navigator.depth).toBe(2)

    await navigator.goBack()
    // The dialog has to be gone first, as a route with another one above it takes no drag.
    await expect.poll(() => navigator.routes).toHaveLength(2)
    await mouse.draw(from, away)
    await mouse.lift()
    expect(route.isLeaving).toBe(true)
  })

  test('that its guard keeps open returns after it was dragged away', async () => {
    const guard = vi.fn(() => false)
    const { presence } = await open(kind, <PopGuard guard={guard}>Form</PopGuard>)
    await finger.draw(from, away)
    await finger.lift()
    // Waits for the spring to end, not just for a value near 1, which it may pass on the way.
    await expect.poll(() => presence.run).toBeFalsy()
    expect(guard).toHaveBeenCalledOnce()
    expect(presence.value).toBeCloseTo(1)
  })

  test('takes a press on a button that slips a little for a click', async () => {
    const onClick = vi.fn()
    await open(kind, <button type="button" onClick={onClick} style={{ width: 300, height: 340 }} />)
    await mouse.press(from.x, from.y)
    // A slip of 9 pixels in the direction that drags this kind away: to (89, 320) for a page, to
    // (80, 329) for a bottom sheet.
    await mouse.moveTo(
      from.x + 9 * Math.sign(away.x - from.x),
      from.y + 9 * Math.sign(away.y - from.y),
    )
    await mouse.lift()
    expect(onClick).toHaveBeenCalledOnce()
  })
})

test('a page comes after the pointer on a spring, and rests below it', async () => {
  const { presence } = await open('page')
  await mouse.press(80, 320)
  await mouse.moveTo(90, 320)
  const seen: number[] = []
  presence.follow((value) => seen.push(value))
  await mouse.moveTo(190, 320)
  // The last move is 100 of 400 pixels, which leaves a presence of 0.75. The 10 pixels before it
  // don't count.
  await expect.poll(() => presence.value).toBe(0.75)
  // The page hasn't moved yet at the second value, so it doesn't jump to the pointer.
  expect(seen[1]).toBe(1)
  await mouse.lift()
})

test('a mouse drags lists both ways without pressing anything, and still selects text', async () => {
  const onClick = vi.fn()
  const route = await open(
    'page',
    <div id="list" style={{ height: '100%', overflow: 'auto' }}>
      <div id="chips" style={{ overflow: 'auto' }}>
        <button type="button" onClick={onClick} style={{ width: 2000, height: 100 }} />
      </div>
      <p style={{ height: 2000, margin: 0, font: '40px monospace' }}>Address</p>
    </div>,
  )
  // Returns how far the chips and the list are scrolled after the drag, and the selected text.
  const drag = async (x: number, y: number, toX: number, toY: number) => {
    await mouse.draw({ x, y }, { x: toX, y: toY })
    await mouse.lift()
    const { scrollLeft } = document.getElementById('chips')!
    return [scrollLeft, document.getElementById('list')!.scrollTop, getSelection()!.toString()]
  }
  // The chips follow the mouse to the left and then halfway back, though both drags start on the
  // button.
  expect(await drag(300, 50, 140, 50)).toEqual([140, 0, ''])
  expect(await drag(140, 50, 220, 50)).toEqual([70, 0, ''])
  // This one starts at the text, so it selects the word and leaves both scroll positions alone.
  expect(await drag(2, 125, 380, 125)).toEqual([70, 0, 'Address'])
  // Here the mouse starts in the empty part of the paragraph, below its only line, so the list
  // scrolls.
  expect(await drag(60, 280, 60, 120)).toEqual([70, 140, ''])
  // Neither did a drag count as a click on the button, nor did one to the right move the page.
  expect([onClick.mock.calls.length, route.isSettled]).toEqual([0, true])
})

test.each(Object.keys(kinds) as (keyof typeof kinds)[])(
  'the keys scroll a %s as soon as it is open',
  async (kind) => {
    await open(
      kind,
      <div id="list" style={{ height: 640, overflow: 'auto' }}>
        <button type="button" style={{ height: 2000 }} />
      </div>,
    )
    // Nothing was clicked before, so the key only reaches the list if opening the route is enough.
    await userEvent.keyboard('{PageDown}')
    await expect.poll(() => document.getElementById('list')!.scrollTop).toBeGreaterThan(200)
  },
)

test('a double click neither answers the question that it opens nor takes the focus from it', async () => {
  onTestFinished(dropStrayPresses())
  const onClick = vi.fn()
  const ask = () =>
    void showFloatingDialog(navigator, () => (
      <button type="button" onClick={onClick} style={{ width: 200, height: 200 }} />
    ))
  const route = await open(
    'page',
    <button type="button" onClick={ask} style={{ width: 400, height: 640 }}>
      Ask
    </button>,
  )
  // The first double click is in the middle of the page, the second near its left edge, so the
  // second press meets different parts of the dialog.
  for (const x of [200, 10]) {
    await page.getByText('Ask').dblClick({ position: { x, y: 320 } })
    await expect.element(page.getByRole('alertdialog')).toHaveFocus()
    expect([onClick.mock.calls.length, navigator.depth]).toEqual([0, 2])
    await navigator.goBack()
    // The dialog must be gone before the next round, which clicks the page again.
    await expect.poll(() => route.above).toBeUndefined()
  }
})
