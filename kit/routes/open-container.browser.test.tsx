/*
 * Opens a page out of a row with a click, then draws it down twice with a finger: the first draw
 * only scrolls its content back to the start, and the second closes the page.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { finger } from '../gestures/testing/finger.ts'
import { show } from '../testing/show.tsx'
import { BaseNavigator } from './base-navigator.tsx'
import { Navigator } from './navigator.tsx'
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
  // Yields false until the page is fully open and at rest, then its depth, so 1 also means that
  // there is one step back.
  await expect.poll(() => navigator.top.isSettled && navigator.depth).toBe(1)
  const content = page.getByText('Page').element().parentElement!
  // Leaves 100 pixels to scroll back, which the first draw of 300 has to use up before the page
  // may move.
  content.scrollTop = 100
  const drawDown = () => finger.draw({ x: 100, y: 100 }, { x: 100, y: 400 })
  await drawDown()
  await finger.lift()
  await expect.poll(() => content.scrollTop).toBe(0)
  expect(onClosed).not.toHaveBeenCalled()
  await drawDown()
  // The finger is still down, so this sees the page itself following it.
  await expect.poll(() => content.getBoundingClientRect().top).toBeGreaterThan(50)
  await finger.lift()
  await expect.poll(() => onClosed).toHaveBeenCalledWith(null)
  await expect.poll(() => navigator.routes).toHaveLength(1)
})
