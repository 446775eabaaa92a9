/*
 * Plays whole purchases in a browser: `walk` starts the app with a test service, optionally signed
 * in as a seeded account, and the tests press what a person would. The app creates an order and
 * opens a link, `followLink` or `visit` brings the cashier page where it is paid, and the app then
 * shows the result by itself. Where the screen isn't enough, tests read the service's books and
 * accounts, whose amounts are in cents. Requests are held or failed through `service.next`, which
 * has to be set up before the press that sends them.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { echoPage, fetchThrough } from '../../host/core/testing/test-core.ts'
import { seedEmail } from '../../service/accounts.ts'
import { minute } from '../../service/clock.ts'
import { Refusal } from '../../service/programme.ts'
import { storeProgramme } from '../../service/store/programme.ts'
import { walk } from '../../tools/testing/walk.ts'

const wide = { width: 1200, height: 860 }
/**
 * The exact name matters at the cashier: without it, 'Pay' would also match 'Pay, activate late'.
 */
const press = (tab: Page, name: string) => tab.getByRole('button', { name, exact: true }).click()
/**
 * A period's radio button sits inside its label, so a click on the label picks it. A string
 * matches a part of the label's text, which also holds the price and perhaps a tag.
 */
const choose = (page: Page, name: string | RegExp) =>
  page.locator('label').filter({ hasText: name }).click()

test('a guest signs in on the way, uses a coupon, is declined, pays, and connects with what they bought', async () => {
  const { page, app, port, followLink } = await walk()
  await app.press('Store')
  await choose(page, 'Quarterly')
  await app.press('Buy now')
  await app.enterLogin('noplan')
  await app.press(/^Coupon/)
  await app.fill('Enter coupon code', 'SUMMER')
  await app.press('Validate and apply')
  await app.sees('This coupon has expired.')
  // The spaces around the code must not make it invalid, and Enter has to do the same as the
  // button.
  await app.fill('Enter coupon code', ' WELCOME ')
  await page.keyboard.press('Enter')
  // The coupon leaves ¥35.00. Of that, 2.5% is 0.875, and with 0.20 the fee is 1.075, rounded to
  // ¥1.08. The cashier therefore asks for 35.00 + 1.08 = ¥36.08.
  await app.sees('Handling fee ¥1.08 (2.5% + ¥0.20)')
  await app.hasFocus()
  await app.press('Confirm purchase')

  const cashier = await followLink()
  await cashier.getByText('¥36.08').waitFor()
  await press(cashier, 'Decline')
  await cashier.getByText('Nothing was charged').waitFor()
  // Declining leaves the order open, so the same cashier page can still pay it. The pattern
  // accepts 14 or 15 minutes, as some seconds have passed by now.
  await app.sees(/Payment time remaining 1[45]:\d\d/)
  await press(cashier, 'Pay')
  await app.sees('Payment completed. Your plan and routes are synced.')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Done' }).click()
  // The dialog has to be gone before the page beneath is checked, for focus and for its own 'Done'
  // button.
  await page.getByRole('alertdialog').waitFor({ state: 'detached' })
  await app.sees('Basic is activated. You can connect now.')
  await app.hasFocus()
  await app.press('Done')
  await app.button('Renew').waitFor()
  await app.back()
  await app.connect()
  // The page is fetched through the app's local port, so the answer shows that the bought plan
  // really carries traffic.
  expect(
    await fetchThrough({ protocol: 'http', port }, `http://127.0.0.1:${await echoPage()}/`),
  ).toBe('GET / ')
})

test.each(['a reload', 'a restart'])(
  'after %s, what is paid at the cashier still arrives',
  async (end) => {
    const { page, app, followLink, restart } = await walk({ as: 'noplan' })
    await app.press('Visit store')
    await app.press('Buy now')
    await app.press('Confirm purchase')
    const cashier = await followLink()
    // The cashier is a page of its own and stays open while the app goes away. Paying waits until
    // 'No plan' is in sight, so the app is back and has to learn of the payment afterwards.
    await (end === 'a reload' ? page.reload() : restart())
    await app.sees('No plan')
    await press(cashier, 'Pay')
    await app.sees('Plan active')
  },
)

test('who is led to the store sees its plans, whatever they left open there and whoever was signed in', async () => {
  const { app } = await walk({ as: 'expired', viewport: wide })
  // Orders are left open in the store's tab, and 'Renew plan' must still lead to the plans. The
  // second half does the same with a sign-out in between.
  await app.goTo('Store')
  await app.press('Orders')
  await app.goTo('Connect')
  await app.press('Renew plan')
  await app.sees('Choose a billing period')

  await app.press('Orders')
  await app.goTo('Me')
  await app.press('Sign out')
  await app.goTo('Store')
  await app.sees('Choose a billing period')
})

test('an unpaid order blocks the next, is replaced, resumed, and paid by its code', async () => {
  const { page, app, service, visit } = await walk({ as: 'exhausted', viewport: wide })
  await app.press('Visit store')
  await app.press('Buy now')
  await app.press('Confirm renewal')
  // A fee of ¥0.58 fits a price of ¥15.00: 0.375 + 0.20 = 0.575, rounded up.
  await app.sees('Confirmed handling fee ¥0.58')
  await app.back()

  // The renewal is still unpaid, so this second purchase is stopped. The test first looks at the
  // old order and closes it, then cancels it without losing the traffic reset it has selected.
  await app.press('Traffic reset')
  await app.press('View the existing order')
  await app.sees('Continue payment')
  await app.press('Close')
  await app.seesNo('Continue payment')
  await app.press('Cancel the unpaid order and keep this selection')
  await app.press('Confirm')
  await app.seesNo('Continue or cancel')
  await app.press('Bank card')
  await app.press('Wallet code')
  await app.press('Confirm purchase')
  await app.sees('Scan the QR code')
  await app.back()

  await app.press('Orders')
  await app.sees('Order cancelled')
  await app.press('Basic · Traffic reset')
  await app.press('Continue payment')
  await app.press('Copy')
  await app.sees('Copied successfully')
  // The code goes from the clipboard into a cashier opened by its plain address, so nothing but
  // the code can tell which order is paid.
  const code = await page.evaluate(() => navigator.clipboard.readText())
  const cashier = await visit(`https://pay.${service.origins.domain}/cashier/`)
  await cashier.getByLabel('Payment code').fill(code)
  await press(cashier, 'Continue')
  await press(cashier, 'Pay, activate late')
  await app.sees('Payment received')
  await app.seesNo('Cancel order')
  // Late activation leaves the order paid but not completed, and no longer cancellable. Moving the
  // service's clock on by three minutes completes it without a real wait.
  service.clock.advance(3 * minute)
  await app.sees('Payment completed.')
  expect(service.accounts.get(seedEmail('exhausted')).plan?.used).toBe(0)
})

test('a locked line leads to its plan, which the old one and the balance pay for; another order is cancelled', async () => {
  const { page, app, service, links } = await walk({ as: 'demo', viewport: wide })
  await service.act('addBalance', { email: seedEmail('demo'), yuan: '10' })
  await app.openLines()
  await app.sees('Upgrade to unlock')
  await app.press(/Ultimate|Upgrade to unlock/)
  await app.press('Upgrade plan')
  await app.sees('Ultimate benefits')
  await choose(page, /^Yearly/)
  await app.press('Buy now')
  await app.sees('-¥240.00')
  await app.press('Confirm plan change')
  await app.press('Cancel order')
  await app.press('Confirm')
  await app.sees('The order was cancelled.')
  await app.sees('Order amount')
  await app.press('Done')

  // Emptied in place, because `walk` holds the same array. The check below then counts just the
  // links of the second purchase.
  links.length = 0
  await choose(page, /^Monthly/)
  await app.press('Buy now')
  await app.sees('No additional payment')
  await app.press('Confirm plan change')
  await app.sees('Ultimate is activated.')
  expect(links).toEqual([])
  // In cents: ¥10.00 added, ¥240.00 for the old plan and ¥44.90 for a month of the new one leave
  // 1000 + 24,000 - 4490 = 20,510. Both credits count in full, so the cancelled yearly order has
  // kept nothing.
  expect(service.use(storeProgramme).books.balanceOf(seedEmail('demo'))).toBe(1000 + 24_000 - 4490)
})

test('what goes wrong on a small phone is in sight, and has a way out', async () => {
  const { page, app, service, links } = await walk({
    as: 'expired',
    viewport: { width: 320, height: 560 },
  })
  await app.press('Renew plan')
  await app.press('Renew')
  await app.press(/^Coupon/)
  await app.fill('Enter coupon code', 'SAVE20')
  await app.press('Validate and apply')
  await app.sees('-¥3.00')
  const expired = new Refusal(422, 'COUPON_EXPIRED', 'This coupon has expired.')
  // Both failures are queued before the press, since confirming asks for a price and the refusal
  // makes the page ask again. The coupon had taken 20% of ¥15.00, and without it the price is
  // 15.00 + 0.58 = ¥15.58.
  for (const _ of ['on confirming', 'on pricing again'])
    void service.next('POST user/order/preview').fail(expired)
  await app.press('Confirm renewal')
  await app.sees('This coupon has expired.')
  await app.press('Coupon SAVE20')
  await app.press('No coupon')
  await app.sees('¥15.58')

  // The balance grows after the price was shown, so the confirmed price no longer holds and the
  // page has to warn instead of ordering.
  await service.act('addBalance', { email: seedEmail('expired'), yuan: '1' })
  await app.press('Confirm renewal')
  const warning = page.getByText('The amount or deductions changed.')
  // `elementFromPoint` gives the topmost element at a point of the viewport, or null outside it.
  // The check thus fails both when the warning is covered and when it is scrolled out of sight. It
  // is polled because scrolling may take a moment.
  const isOnTop = (text: Element) => {
    const { x, y, height } = text.getBoundingClientRect()
    return document.elementFromPoint(x + 1, y + height / 2) === text
  }
  await expect.poll(() => warning.evaluate(isOnTop)).toBe(true)

  // A payment page outside of the played service, which this machine can't open.
  Object.assign(service.origins, { domain: 'bank.test' })
  // This replaces the array's own `push`: no link is recorded, and the result is 0 instead of the
  // new length. The app then has to show the address itself, as a link and with a button to copy
  // it.
  links.push = () => 0
  await app.press('Confirm renewal')
  await page.getByRole('link', { name: /^https:\/\/pay\.bank\.test\// }).waitFor()
  await app.button('Copy').waitFor()

  // With the account's devices gone from the service, the order leaves the screen. 'Buy now'
  // instead of 'Renew' shows that the store no longer counts the plan as owned.
  service.accounts.get(seedEmail('expired')).devices = []
  await app.seesNo('Order number')
  await app.press('Done')
  await app.button('Buy now').waitFor()
})

test('who goes back while the page orders gets what their balance has paid for', async () => {
  const { page, app, service } = await walk({ as: 'noplan' })
  service.use(storeProgramme).books.credit(seedEmail('noplan'), 10_000)
  await app.press('Visit store')
  await app.press('Buy now')
  const slow = service.next('POST user/order/checkout').hold()
  await app.press('Confirm purchase')
  // Going back has to happen while the checkout is under way, so the test waits until the request
  // has arrived and is held. The unchanged history depth shows that the page stayed.
  await slow.arrived
  const depth = () => page.evaluate(() => history.state.depth)
  const before = await depth()
  await app.back()
  expect(await depth()).toBe(before)
  slow.release()
  await app.sees('Basic is activated.')
})

test('a double press on the way to a price does not pay it', async () => {
  const { page, app, service } = await walk({ as: 'expired' })
  const { books } = service.use(storeProgramme)
  books.credit(seedEmail('expired'), 10_000)
  await app.press('Renew plan')
  // The second press comes as soon as the button to confirm appears.
  await page.evaluate(() => {
    // The observer is set up before 'Renew' is pressed, so it sees the button appear. It also
    // watches text, because a button that is already there may just change its label.
    new MutationObserver((_, observer) => {
      const confirm = document.querySelector<HTMLElement>('.store-payment-body footer button')
      if (confirm?.textContent !== 'Confirm renewal' || document.querySelector('.content-waiting'))
        return
      // Disconnected before the click, or the changes which the click causes could press again.
      observer.disconnect()
      confirm.click()
    }).observe(document.body, { subtree: true, childList: true, characterData: true })
  })
  await app.press('Renew')
  // A trial click waits until the button could be pressed, without pressing it. By then the early
  // press has had its chance, and the balance must still be whole.
  await app.button('Confirm renewal').click({ trial: true })
  expect(books.balanceOf(seedEmail('expired'))).toBe(10_000)
})

test('a held key confirms a price once, and the next step has the focus', async () => {
  const { page, app, links } = await walk({ as: 'expired', viewport: wide })
  await app.press('Renew plan')
  await app.press('Renew')
  await app.button('Confirm renewal').click({ trial: true })
  await app.button('Confirm renewal').focus()
  // Enter is never released, so each further `down` reaches the page as a repeat of the held key.
  // Polling this keeps the key held until the focus has moved on.
  const focusedAfterKey = async () => {
    await page.keyboard.down('Enter')
    return await page.evaluate(() => document.activeElement?.textContent)
  }
  await expect.poll(focusedAfterKey).toBe('Open the payment page')
  // One more repeat now meets the button that opens the payment page. It must not press it, so the
  // link opened on confirming stays the single one.
  await focusedAfterKey()
  await app.button('Open the payment page').click({ trial: true })
  expect(links).toHaveLength(1)
})
