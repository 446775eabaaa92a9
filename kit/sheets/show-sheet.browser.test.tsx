/*
 * Drives bottom sheets in a browser with a simulated finger and reads their positions from the
 * page. Before each test a new navigator is shown in a box of fixed height, and openSheet waits
 * until the sheet rests at its lower stop. A drag leaves the finger down, so that a test can look
 * at the sheet or move on before it lifts the finger. Polling waits for motion to end, while a
 * plain expectation reads the position at once.
 */
import { beforeEach, expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { finger } from '../gestures/testing/finger.ts'
import { BaseNavigator } from '../routes/base-navigator.tsx'
import { Navigator } from '../routes/navigator.tsx'
import { AppBar } from '../shell/bars/app-bar.tsx'
import { ViewScope } from '../shell/view-scope.ts'
import { show } from '../testing/show.tsx'
import { showSheet, showSnapSheet } from './show-sheet.tsx'

const room = 640
let navigator: BaseNavigator
beforeEach(() => {
  navigator = new BaseNavigator()
  show(
    <ViewScope value="mobile">
      <div style={{ position: 'fixed', inset: 0, height: room }}>
        <Navigator navigator={navigator}>
          <AppBar actions="Action" />
        </Navigator>
      </div>
    </ViewScope>,
  )
})

/** Opens a sheet with a list of that height, and returns its height and the scroll offset of the list. */
async function openSheet(contentHeight: number) {
  const closed = showSheet(navigator, () => (
    <div style={{ overflow: 'auto' }}>
      <div style={{ height: contentHeight }}>Content</div>
    </div>
  ))
  const sheet = page.getByRole('dialog')
  await expect.element(sheet).toBeVisible()
  const height = () => Math.round(room - sheet.element().getBoundingClientRect().top)
  const scrolled = () => page.getByText('Content').element().parentElement!.scrollTop
  await expect.poll(height).toBe(low)
  // The promise is wrapped in an object, since awaiting openSheet would otherwise wait until the
  // sheet closes.
  return { closed, height, scrolled }
}

/**
 * The stops are shares of the room: 0.5625 * 640 = 360 and 0.9 * 640 = 576.
 */
const low = 360
const high = 576

/** Drags up or down, without a fling. */
async function draw(from: number, way: number) {
  await finger.draw({ x: 100, y: from }, { x: 100, y: from - way })
}

test('a finger raises a sheet, then scrolls its content, and takes both back', async () => {
  const { height, scrolled } = await openSheet(2000)
  await draw(500, 400)
  await expect.poll(height).toBe(high)
  await expect.poll(scrolled).toBeGreaterThan(100)
  await finger.lift()
  // The first drag spent 216 of its 400 pixels on raising the sheet, so the list has at most 184
  // to give back. The rest of these 450 must not lower the sheet; that takes a new drag, begun
  // with the list at 0.
  await draw(100, -450)
  await expect.poll(scrolled, { message: 'the list moves alone' }).toBe(0)
  expect(height()).toBe(high)
  await finger.lift()
  await draw(100, -150)
  await finger.lift()
  await expect.poll(height).toBe(low)
})

test('a sheet that is drawn down leaves, unless something objects', async () => {
  const { closed, height } = await openSheet(2000)
  // While the guard answers false, the sheet returns to its lower stop. After the release the same
  // drag closes it with null.
  const release = navigator.top.addGuard(() => false)
  await draw(300, -250)
  await expect.poll(height).toBeLessThan(low - 150)
  await finger.lift()
  await expect.poll(height).toBe(low)
  release()
  await draw(300, -250)
  await finger.lift()
  expect(await closed).toBe(null)
})

test('a sheet is no higher than its content, and grows with it', async () => {
  const { height } = await openSheet(450)
  await userEvent.wheel(page.getByRole('dialog'), { delta: { y: 100 } })
  const content = page.getByText('Content').element() as HTMLElement
  // The sheet floats a little above the end of the window.
  const fits = (size: number) => expect.poll(() => Math.abs(height() - size)).toBeLessThan(8)
  await fits(450)
  // 500 lies between the stops of 360 and 576, so the sheet takes that height, while 1000 is held
  // at the upper stop.
  content.style.height = '500px'
  await fits(500)
  content.style.height = '1000px'
  await fits(high)
})

test('a drag that has scrolled the content of a high sheet goes on to lower the sheet', async () => {
  const { height, scrolled } = await openSheet(2000)
  await draw(500, 200)
  await finger.lift()
  await expect.poll(height).toBe(high)
  await draw(300, 160)
  await expect.poll(scrolled).toBe(140)
  // The finger comes down 240 pixels from y = 140: the first 140 take the list back to 0, and the
  // other 100 lower the sheet.
  await finger.moveTo(100, 380)
  await expect.poll(() => [scrolled(), height()]).toEqual([0, high - 100])
  await finger.lift()
})

test('short content never takes a sheet below its lower stop', async () => {
  const { height } = await openSheet(100)
  await draw(500, 200)
  // Both stops are 360 for such short content, so the sheet only stretches under the finger and
  // springs back.
  expect(height()).toBeGreaterThan(low)
  await finger.lift()
  await expect.poll(height).toBe(low)
})

test('content without a height fills each stop, and the sheet below steps back under the finger', async () => {
  const { height } = await openSheet(2000)
  const first = page.getByRole('dialog').element()
  await draw(500, 200)
  await finger.lift()
  await expect.poll(height).toBe(high)

  void showSnapSheet(navigator, () => <div id="filling" />)
  const filling = () => document.getElementById('filling')!.getBoundingClientRect()
  await expect.poll(() => navigator.top.isSettled).toBe(true)
  // At the lower stop the sheet floats 8 pixels above the end of the room, which its content
  // loses.
  expect(filling().height).toBeCloseTo(low - 8, 0)
  const size = () => first.getBoundingClientRect().width / innerWidth
  expect(size()).toBe(1)
  // This covers about half of the 216 pixels between the stops, so the sheet below shrinks by half
  // of 0.0796.
  await draw(500, 123)
  expect(size()).toBeCloseTo(1 - 0.0796 / 2)
  await finger.moveTo(100, 300)
  await finger.lift()
  await expect.poll(() => filling().height).toBe(high)
  expect(size()).toBeCloseTo(0.9204)
  // The upper edge of the sheet below stays 10 pixels above that of the covering one.
  expect(room - first.getBoundingClientRect().top).toBeCloseTo(high + 10, 0)
  await navigator.goBack()
  await expect.poll(size).toBe(1)
})

test('the actions of the page below fade as far as the sheet has come', async () => {
  const opacity = () => Number(getComputedStyle(document.querySelector('.actions')!).opacity)
  await openSheet(100)
  await expect.poll(opacity).toBe(0)
  await draw(300, -240)
  // 210 of the finger's 240 pixels count, as a share of the 360 that the sheet had come up.
  expect(opacity()).toBeCloseTo(210 / low)
  await finger.lift()
  await expect.poll(opacity).toBe(1)
})
