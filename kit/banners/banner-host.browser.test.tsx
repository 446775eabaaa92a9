/*
 * Tests in a real browser how banners are layered, dragged, tapped and left by the focus. Before
 * each test a fresh queue shows one held banner with an action, and the test begins once it has
 * arrived at its place. Drags are sent as raw mouse input through the DevTools protocol, and
 * `drag` leaves the button pressed until the function it returns is called.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { inTab } from '../gestures/testing/hand.ts'
import { frames } from '../testing/frames.ts'
import { show } from '../testing/show.tsx'
import { BannerHost } from './banner-host.tsx'
import { BannerQueue } from './banner-queue.ts'

const onTap = vi.fn()
let queue: BannerQueue
beforeEach(async () => {
  onTap.mockReset()
  queue = new BannerQueue()
  onTestFinished(() => queue.dispose())
  show(<BannerHost banners={queue} />)
  queue.show('Tap to restart', 'info', onTap)
  // Stops the timers, so that the banner stays on a slow machine.
  queue.hold()
  await expect.poll(top).toBeCloseTo(8)
})

const banner = () => page.getByRole('button', { name: 'Tap to restart' })
const top = () => banner().element().getBoundingClientRect().top

/**
 * Presses the middle of the banner and moves by these pixels, one step in each frame. Returns the release. The events
 * have times of their own, as the speed of the drag would else be that of the machine.
 */
async function drag(...steps: number[]): Promise<() => Promise<unknown>> {
  const { left, top, width, height } = banner().element().getBoundingClientRect()
  const x = left + width / 2
  let y = top + height / 2
  let timestamp = Date.now() / 1000
  const send = (type: 'mousePressed' | 'mouseMoved' | 'mouseReleased') =>
    cdp().send('Input.dispatchMouseEvent', {
      type,
      ...inTab({ x, y }),
      button: 'left',
      buttons: 1,
      clickCount: 1,
      timestamp,
    })
  await send('mousePressed')
  for (const step of steps) {
    y += step
    // A step counts as a sixtieth of a second, so 20 pixels make a speed of 1200 pixels a second.
    timestamp += 1 / 60
    await send('mouseMoved')
    await frames()
  }
  return () => send('mouseReleased')
}

test('the bars of a moving page stay below a banner', async () => {
  // The bar is opened after the banners, so it would cover them if they didn't rise again.
  const bar = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => bar.remove())
  Object.assign(bar.style, { inset: '0 0 auto', width: 'auto', height: '72px' })
  bar.popover = 'manual'
  bar.showPopover()
  await frames()
  const { x, y } = banner().element().getBoundingClientRect()
  expect(document.elementFromPoint(x + 30, y + 20)!.closest('button')).toBe(banner().element())
})

test('a banner thrown upwards goes, and one that is only pulled comes back', async () => {
  const letGo = await drag(5, 10, 100, 100)
  await expect.poll(top).toBeGreaterThan(20)
  // The pointer has moved 215 pixels down, but the pull is limited to 40 beyond the resting place
  // at 8.
  expect(top(), 'it is held back').toBeLessThan(48)
  await letGo()
  await expect.poll(top).toBeCloseTo(8)
  expect(queue.banners).toMatchObject([{ leaving: false }])

  // The way is only 50 pixels, but the speed exceeds the 700 pixels a second that dismiss a
  // banner.
  const throwUp = await drag(-5, -10, -15, -20)
  await throwUp()
  // The banner is marked as leaving at once, while its element stays until it has faded.
  expect(queue.banners.filter(({ leaving }) => !leaving)).toEqual([])
  await expect.element(banner()).not.toBeInTheDocument()
  expect(onTap, 'a drag is no tap').not.toHaveBeenCalled()
})

// The end of a drag must not count as a tap, nor may it swallow the real tap that comes next.
test('what a banner offers is done when it is tapped, also after a drag', async () => {
  const letGo = await drag(5, 10)
  await letGo()
  await userEvent.click(banner())
  expect(onTap).toHaveBeenCalledOnce()
  await expect.element(banner()).not.toBeInTheDocument()
})

test.each(['a key', 'a click'])('a banner used with %s returns the focus', async (way) => {
  show(
    <>
      <input style={{ marginTop: 100 }} />
      <BannerHost banners={queue} />
    </>,
  )
  const field = page.getByRole('textbox')
  await userEvent.click(field)
  // The Tab key moves the focus from the field to the banner, which has to give it back. The click
  // leaves it in the field, as the banner prevents the default of the mouse press.
  await (way === 'a key' ? userEvent.keyboard('{Tab}{Enter}') : userEvent.click(banner()))
  await expect.element(banner()).not.toBeInTheDocument()
  await expect.element(field).toHaveFocus()
})
