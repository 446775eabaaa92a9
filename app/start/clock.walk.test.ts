/*
 * Runs the app in a browser whose clock is wrong, while the clock of the accounts service stays
 * right. The walk yields the page, the app's controls and a port; the page's Date is replaced
 * after connecting and again while a payment counts down. The plan, the order and the traffic
 * through the port must not suffer from either change.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { echoPage, fetchThrough } from '../../host/core/testing/test-core.ts'
import { seedEmail } from '../../service/accounts.ts'
import { hour } from '../../service/clock.ts'
import { walk } from '../../tools/testing/walk.ts'

/** Sets the clock that the page reads, this many hours ahead of the right time. */
const setClock = (page: Page, hours: number) =>
  page.evaluate((shift) => {
    // The first call keeps the real Date as right, so a second call shifts from the true time: 8
    // and then -8 gives 8 hours behind, not zero.
    const { right = Date } = globalThis as { right?: DateConstructor }
    const now = () => right.now() + shift
    const Shifted = class extends right {
      constructor(...given: []) {
        // Only a Date made without arguments is shifted; given times pass through.
        super(...((given.length > 0 ? given : [now()]) as []))
      }
      static override now = now
    }
    Object.assign(globalThis, { right, Date: Shifted })
  }, hours * 3_600_000)

test.each([8, -8])(
  'a plan goes on and an order can be paid with a clock that is %i hours ahead',
  async (hours) => {
    const { page, app, port } = await walk({
      as: 'demo',
      viewport: { width: 1200, height: 860 },
      prepare({ accounts, clock }) {
        // One hour is left by the service's clock, so a page that trusted its own, 8 hours ahead,
        // would call the plan expired.
        accounts.get(seedEmail('demo')).plan!.expiresAt = clock.now() + hour
      },
    })
    const address = `http://127.0.0.1:${await echoPage()}/`
    await app.connect()
    await setClock(page, hours)
    await app.goTo('Me')
    expect(
      await page
        .getByText(/1 day left|Expired/)
        .first()
        .textContent(),
    ).toMatch('1 day left')
    await app.goTo('Store')
    await app.choose('Basic')
    await app.press('Buy now')
    await app.press('Confirm plan change')
    const countdown = page.getByRole('timer')
    const shown = await countdown.textContent()
    // Jumps 16 hours in the middle of the countdown.
    await setClock(page, -hours)
    await expect.poll(() => countdown.textContent()).not.toBe(shown)
    expect([shown, await countdown.textContent()]).toEqual(
      Array(2).fill(expect.stringMatching(/^Payment time remaining 1[45]:\d\d$/)),
    )
    expect(await fetchThrough({ protocol: 'http', port }, address)).toBe('GET / ')
  },
)
