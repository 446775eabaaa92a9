/*
 * Opens a page out of a row in a real browser and closes it again, once by finger and once through
 * the navigator. The first test checks that a downward drag scrolls the content to its start
 * before it can move the page. The second compares where the frame and the copied row end with
 * where the row was, and with the whole window once the row is gone.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { finger } from '../../gestures/testing/finger.ts'
import { show } from '../../testing/show.tsx'
import { BaseNavigator } from '../base-navigator.tsx'
import { Navigator } from '../navigator.tsx'
import { OpenContainer } from './open-container.tsx'

test('a page that grows out of a row is drawn back there, from where its content begins', async () => {
  const navigator = new BaseNavigator()
  const onClosed = vi.fn()
  show(
    <Navigator navigator={navigator}>
      <OpenContainer
        transition="containerTransform"
        closedBuilder={(open) => (
          <button type="button" onClick={open}>
            Row
          </button>
        )}
        openBuilder={() => (
          <div style={{ height: '100%', overflow: 'auto' }}>
            <p style={{ height: 2000 }}>Page</p>
          </div>
        )}
        onClosed={onClosed}
      />
    </Navigator>,
  )
  await userEvent.click(page.getByRole('button', { name: 'Row' }))
  await expect.poll(() => navigator.top.isSettled && navigator.depth).toBe(1)
  const content = page.getByText('Page').element().parentElement!
  content.scrollTop = 100
  const drawDown = () => finger.draw({ x: 100, y: 100 }, { x: 100, y: 400 })
  // The content is scrolled by 100, so this drag only brings it back to 0 and the page stays open.
  await drawDown()
  await finger.lift()
  await expect.poll(() => content.scrollTop).toBe(0)
  expect(onClosed).not.toHaveBeenCalled()
  // Now the content is at its start, so the same drag moves the page itself, and lifting the
  // finger closes it with null.
  await drawDown()
  await expect.poll(() => content.getBoundingClientRect().top).toBeGreaterThan(50)
  await finger.lift()
  await expect.poll(() => onClosed).toHaveBeenCalledWith(null)
  await expect.poll(() => navigator.routes).toHaveLength(1)
})

test('the row goes with its page and comes back, and a page whose row has gone fades where it is', async () => {
  const navigator = new BaseNavigator()
  const showRow = (isThere: boolean) =>
    show(
      <Navigator navigator={navigator}>
        {isThere && (
          <OpenContainer
            transition="containerTransform"
            closedBuilder={(open) => <input type="button" value="Row" onClick={open} />}
            openBuilder={() => 'Page'}
          />
        )}
      </Navigator>,
    )
  showRow(true)
  const row = document.querySelector('input')!
  const open = async () => {
    await userEvent.click(row)
    await expect.poll(() => navigator.top.isSettled && navigator.depth).toBe(1)
  }
  /** Closes the page. Returns the places of its frame and of the row in it at the end of the transition. */
  const close = async () => {
    const frame = document.querySelector('.container-frame')!
    let last: (DOMRect | undefined)[] = []
    // Each change overwrites the last measurement, so the one returned belongs to the end of the
    // transition.
    navigator.top.presence.follow(() => {
      last = [frame, frame.querySelector('input')].map((one) => one?.getBoundingClientRect())
    })
    await navigator.goBack()
    await expect.poll(() => navigator.routes).toHaveLength(1)
    // `Math.round(-0.3)` is -0, which `toEqual` tells apart from 0, hence `Math.abs`. A row that
    // isn't there stays undefined.
    return last.map(
      (box) => box && [box.x, box.y, box.width, box.height].map((n) => Math.abs(Math.round(n))),
    )
  }
  const { x, y, width, height } = row.getBoundingClientRect()
  const place = [x, y, width, height].map(Math.round)
  await open()
  expect(row.style.opacity).toBe('0')
  expect(await close()).toEqual([place, place])
  expect([row.style.opacity, document.activeElement]).toEqual(['', row])

  await open()
  showRow(false)
  // Without a row there is no copy to find in the frame, which keeps the size of the window.
  expect(await close()).toEqual([[0, 0, innerWidth, innerHeight], undefined])
})
