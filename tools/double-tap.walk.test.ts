/*
 * Checks that the second of two quick presses does nothing to whatever appears where the first one
 * landed. A test brings the app to a button or dialog, sends both presses over the DevTools
 * protocol at a chosen gap, and then reads what a stray press would have changed: a balance, a
 * switch, a connection or the number of open questions. The gaps are tried in a loop on one page,
 * so a round has to leave the app where the next can begin.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { seedEmail } from '../service/accounts.ts'
import { storeProgramme } from '../service/store/programme.ts'
import { walk } from './testing/walk.ts'

const gapsMs = [100, 200, 300]
const pointers = ['finger', 'mouse'] as const

/** Plays all animations, since the second tap may hit an element that still moves. */
const walkWithMotion = (as: string, width: number) =>
  walk({ as, viewport: { width, height: 860 }, hasTouch: true, reducedMotion: 'no-preference' })

/** Taps twice at one point of the control. `along` says where between its left (0) and right edge (1). */
async function tapTwice(
  control: Locator,
  pointer: (typeof pointers)[number],
  gap: number,
  along = 0.5,
): Promise<void> {
  // A trial click presses nothing, but waits until the control is visible, at rest and not
  // covered. The raw events below check none of this, and a box measured during a movement would
  // be out of date.
  await control.click({ trial: true })
  const page = control.page()
  const { x, y, width, height } = (await control.boundingBox())!
  // For a button at x 45 that is 300 wide, 0.8 gives 45 + 240 = 285.
  const place = { x: x + width * along, y: y + height / 2 }
  const session = await page.context().newCDPSession(page)
  const start = Date.now()
  for (const clickCount of [1, 2]) {
    // Events with fixed timestamps, so that a slow machine doesn't lengthen the gap.
    const timestamp = (start + gap * (clickCount - 1)) / 1000
    // With a gap of 200, the second tap is due 200 ms after the start. If the first took 250 ms to
    // send, the wait is 0 and the tap goes out late, but still stamped as 200.
    await page.waitForTimeout(Math.max(0, timestamp * 1000 - Date.now()))
    if (pointer === 'mouse') {
      const click = { ...place, timestamp, button: 'left', clickCount } as const
      await session.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...click })
      await session.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...click })
    } else {
      const touch = (type: 'touchStart' | 'touchEnd', touchPoints: (typeof place)[]) =>
        session.send('Input.dispatchTouchEvent', { type, timestamp, touchPoints })
      await touch('touchStart', [place])
      // The protocol wants no touch points at the end of a touch, as no finger is left on the
      // screen.
      await touch('touchEnd', [])
    }
  }
  await session.detach()
}

test.each(pointers)('leaving a paid order with a %s buys nothing more', async (pointer) => {
  const { page, app, service } = await walkWithMotion('expired', 390)
  const { books } = service.use(storeProgramme)
  const email = seedEmail('expired')
  await app.press('Renew plan')
  for (const gap of gapsMs) {
    await app.press('Renew')
    await app.press('Confirm renewal')
    await app.sees('Open the payment page')
    await app.back()
    // With this balance, one press is enough to pay.
    books.credit(email, 10_000)
    await app.press('Renew')
    await app.press('View the existing order')
    await app.sees('Check payment result')
    // Paid in the service's books, not on the page, so the app has to learn of it by itself.
    books.pay(books.orders[0]!, 0)
    await page.getByRole('alertdialog').getByRole('button', { name: 'Done' }).click()
    // Until the dialog is gone, its own "Done" could be mistaken for the one on the page.
    await page.getByRole('alertdialog').waitFor({ state: 'detached' })
    // On the page below, "Confirm renewal" lies under the right end of this button, unless it shows the paid order by now.
    await tapTwice(app.button('Done'), pointer, gap, 0.8)
    await app.offered(/^(Confirm renewal|Done)$/).waitFor()
    expect(books.balanceOf(email), `after ${gap} ms`).toBe(10_000)
    await app.back()
    // Without this, the second round would hold 20,000, and its first "Confirm renewal" could pay
    // at once instead of leading to the payment page.
    books.credit(email, -10_000)
  }
})

test.each([
  { pointer: 'finger', width: 390 },
  { pointer: 'mouse', width: 1280 },
] as const)('answering a question with a $pointer switches nothing below it', async (hand) => {
  const { page, app } = await walkWithMotion('demo', hand.width)
  const question = page.getByRole('alertdialog')
  await app.goTo('Me')
  await app.press('Advanced settings')
  for (const gap of gapsMs) {
    await app.press(/^App access control/)
    await app.press('More')
    // Matches both "Turn on" and "Turn off" and takes the one not chosen yet, so there is a change
    // to ask about whatever the current state.
    await page.getByRole('menuitemradio', { name: /^Turn o/, checked: false }).click()
    await page.getByRole('menu').waitFor({ state: 'detached' })
    await app.back()
    await tapTwice(question.getByRole('button', { name: 'Confirm' }), hand.pointer, gap)
    await question.waitFor({ state: 'detached' })
    const allowsLan = await page.getByRole('switch', { name: 'Allow LAN' }).isChecked()
    expect(allowsLan, `after ${gap} ms`).toBe(false)
  }
})

async function enterTwice(control: Locator, gap: number): Promise<void> {
  const page = control.page()
  // Keys go to the element with the focus, not to a place. Nothing here sets the focus: the notice
  // must do so itself.
  await control.and(page.locator(':focus')).waitFor()
  const session = await page.context().newCDPSession(page)
  const start = Date.now()
  for (const time of [start, start + gap]) {
    await page.waitForTimeout(Math.max(0, time - Date.now()))
    // The text makes the key produce a character, without which Enter doesn't click a button in
    // Chromium.
    const enter = { key: 'Enter', windowsVirtualKeyCode: 13, text: '\r', timestamp: time / 1000 }
    await session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...enter })
    await session.send('Input.dispatchKeyEvent', { type: 'keyUp', ...enter })
  }
  await session.detach()
}

test.each([...pointers, 'key'] as const)(
  'closing a notice with a %s ends no connection',
  async (hand) => {
    const { page, app } = await walkWithMotion('popups', 1280)
    const notice = page.getByRole('alertdialog')
    await notice.getByRole('button', { name: 'Close' }).click()
    await notice.waitFor({ state: 'detached' })
    for (const gap of gapsMs) {
      await app.connect()
      const close = notice.getByRole('button', { name: 'Close' })
      await (hand === 'key' ? enterTwice(close, gap) : tapTwice(close, hand, gap))
      await notice.waitFor({ state: 'detached' })
      expect(await app.connected().count(), `after ${gap} ms`).toBe(1)
      // The next round has to connect again, which brings up the notice anew.
      await app.press('Disconnect')
    }
  },
)

test.each(pointers)('asking with a %s to remove a device does not agree to it', async (pointer) => {
  const { page, app } = await walkWithMotion('demo', 320)
  await app.goTo('Me')
  await app.press(/^Devices/)
  for (const gap of gapsMs) {
    await tapTwice(page.getByRole('button', { name: /^Remove: / }).last(), pointer, gap)
    // A dialog inside an inert element can't be answered and isn't counted, so 1 means that the
    // question still stands.
    const open = page.locator('[role=alertdialog]:not([inert] *)')
    expect(await open.count(), `after ${gap} ms`).toBe(1)
    await app.press('Cancel')
    await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  }
})
