/*
 * Tests the store from an order's price to its refund, mostly through the requests an app sends.
 * Each test opens a shop, which is a fresh service with one seeded account signed in, and moves
 * that service's clock instead of waiting. Where a request can't bring about a state, such as a
 * payment arriving, the test calls the books directly. Amounts are in cents, and order states are
 * compared as the numbers the API gives.
 */
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { temporaryFolder } from '../../host/testing/test-device.ts'
import { seedEmail } from '../accounts.ts'
import { day, minute } from '../clock.ts'
import { plans } from '../plans.ts'
import { testService } from '../testing/test-service.ts'
import { storeProgramme } from './programme.ts'

const { basic, premium } = plans

/**
 * Starts a service and binds the helpers to one account. With a file, a later shop can go on from
 * the state an earlier one left. The returned `ask` replaces the service's own and already carries
 * the session; `signIn` stays available for acting as another account.
 */
async function shop(name: string, file?: string) {
  const service = await testService(file)
  const { books } = service.use(storeProgramme)
  const ask = service.signIn(name)
  const account = service.accounts.get(seedEmail(name))
  const preview = (plan: { id: number }, period: string, coupon_code?: string) =>
    ask('POST user/order/preview', { plan_id: plan.id, period: `${period}_price`, coupon_code })
  /** Returns the request that orders the plan at its present price. */
  const purchase = async (plan: { id: number }, period: string) => {
    // The operation and both expiry times are taken out, so that only the five amounts go back as
    // the expected quote.
    const {
      operation: _,
      current_expired_at: __,
      expired_at: ___,
      ...expected_quote
    } = (await preview(plan, period)).data
    return {
      plan_id: plan.id,
      period: `${period}_price`,
      expected_quote,
      expected_total_amount: expected_quote.total_amount,
    }
  }
  const order = async (plan: { id: number }, period: string) => ({
    trade_no: (await ask('POST user/order/save', await purchase(plan, period))).data,
  })
  const status = async ({ trade_no }: { trade_no: string }) =>
    (await ask(`GET user/order/check?trade_no=${trade_no}`)).data
  // Sells through the books directly, without the preview, save and checkout requests.
  const buy = (plan: { id: number }, period: string) => ({
    trade_no: books.sell(account, { plan_id: plan.id, period: `${period}_price` }).tradeNo,
  })
  const balance = () => books.balanceOf(account.email)
  return { ...service, books, ask, account, preview, purchase, order, status, buy, balance }
}

// In the first case "welcome" matches although it is in lower case, and 1500 less 500 leaves 1000.
// In the "demo" case the old plan is worth 24,000 against a price of 1500: nothing is due, and
// 24,000 - 1500 = 22,500 is left as credit.
test.for([
  [
    'noplan',
    basic,
    'month',
    'welcome',
    { data: { operation: 'new', total_amount: 1000, discount_amount: 500 } },
  ],
  ['expired', basic, 'year', 'SAVE20', { data: { operation: 'renewal', total_amount: 11_520 } }],
  [
    'demo',
    basic,
    'month',
    '',
    {
      data: {
        operation: 'change',
        total_amount: 0,
        surplus_amount: 24_000,
        surplus_credit: 22_500,
      },
    },
  ],
  ['exhausted', basic, 'reset', '', { data: { operation: 'reset', total_amount: 800 } }],
  ['noplan', basic, 'month', 'SUMMER', { code: 'COUPON_EXPIRED' }],
  ['noplan', basic, 'reset', '', { code: 'PLAN_RESTRICTED' }],
  ['noplan', premium, 'two_year', '', { code: 'PLAN_RESTRICTED' }],
  ['unlimited', premium, 'month', '', { code: 'PLAN_RESTRICTED' }],
  ['noplan', plans.free, 'month', '', { code: 'PLAN_UNKNOWN' }],
] as const)('what %s is asked to pay, case %$', async ([name, plan, period, coupon, answer]) => {
  expect(await (await shop(name)).preview(plan, period, coupon)).toMatchObject(answer)
})

test('it refuses a stale price, a second order, another method, and the order of somebody else', async () => {
  const { ask, signIn, act, account, purchase, order } = await shop('noplan')
  const stale = await purchase(basic, 'month')
  await act('addBalance', { email: account.email, yuan: '1' })
  // The total is corrected to 1500 - 100 = 1400, but the quote sent along still has no balance in
  // it. A matching total alone is therefore not enough.
  expect((await ask('POST user/order/save', { ...stale, expected_total_amount: 1400 })).code).toBe(
    'QUOTE_CHANGED',
  )
  const placed = await order(basic, 'month')
  expect((await ask('POST user/order/save', await purchase(basic, 'year'))).code).toBe(
    'ORDER_UNFINISHED',
  )
  // The first checkout binds the order to method 1, which is paid by a link. That is why method 2
  // is refused afterwards.
  expect(await ask('POST user/order/checkout', { ...placed, method: 1 })).toMatchObject({ type: 1 })
  expect((await ask('POST user/order/checkout', { ...placed, method: 2 })).code).toBe(
    'METHOD_BOUND',
  )
  expect((await signIn('demo')('POST user/order/cancel', placed)).code).toBe('ORDER_UNKNOWN')
})

test('the balance comes back once, on cancelling or after 15 minutes, also across a restart', async () => {
  const file = join(temporaryFolder(), 'service.json')
  const first = await shop('noplan', file)
  first.books.credit(first.account.email, 500)
  const cancelled = await first.order(basic, 'month')
  // The order costs 1500, so it takes the whole balance of 500 when it is placed, before anything
  // is paid.
  expect(first.balance()).toBe(0)
  await first.ask('POST user/order/cancel', cancelled)
  // The second cancelling must not return the 500 again.
  await first.ask('POST user/order/cancel', cancelled)
  expect(first.balance()).toBe(500)
  const forgotten = await first.order(basic, 'month')
  // The first service has to end before the second one starts from the same file.
  await first.stop()

  const { clock, ask, status, balance, books } = await shop('noplan', file)
  // State 0 is unpaid: the order and the 500 it holds have both survived the restart.
  expect([await status(forgotten), balance()]).toEqual([0, 0])
  clock.advance(15 * minute)
  // State 2 is cancelled. The state is asked for twice before the balance is read, which would
  // show 1000 if the money came back each time.
  expect([await status(forgotten), await status(forgotten), balance()]).toEqual([2, 2, 500])
  expect((await ask('POST user/order/checkout', { ...forgotten, method: 1 })).code).toBe(
    'ORDER_CANCELLED',
  )
  expect(() => books.pay(books.orders[0]!)).toThrow('cancelled')
})

test('a payment changes the plan once, however often it is made; so does its refund', async () => {
  const { ask, act, news, clock, books, account, order, status, balance } = await shop('exhausted')
  const heard = vi.fn()
  news
    .on('orderPaid', (_, { amount }) => heard(amount))
    .on('orderRefunded', (_, { amount }) => heard(-amount))
  const ends = account.plan!.expiresAt!
  const placed = await order(basic, 'month')
  // Paid with a delay of one minute, the order first stands at 1, activating, and the plan keeps
  // its old end. Only when the minute has passed does it reach 3, completed.
  books.pay(books.orders[0]!, minute)
  expect([await status(placed), account.plan?.expiresAt]).toEqual([1, ends])
  expect((await ask('POST user/order/cancel', placed)).code).toBe('ORDER_PAID')
  clock.advance(minute)
  expect(await status(placed)).toBe(3)
  // Paying a completed order again changes nothing, and a checkout answers -1 as there is nothing
  // left to pay.
  books.pay(books.orders[0]!, 0)
  expect(await ask('POST user/order/checkout', { ...placed, method: 1 })).toMatchObject({
    type: -1,
    data: true,
  })
  // A renewal adds its 30 days to the old end, not to the present time, and starts the used
  // traffic at 0.
  expect(account.plan).toMatchObject({ expiresAt: ends + 30 * day, used: 0 })

  await act('refundOrder', { order: placed.trade_no })
  await expect(act('refundOrder', { order: placed.trade_no })).rejects.toThrow(
    'Only a completed order',
  )
  // The refund restores the old end and puts 1500 on the balance. One call for each event shows
  // that neither the second payment nor the refused refund made news.
  expect([account.plan?.expiresAt, balance(), heard.mock.calls]).toEqual([
    ends,
    1500,
    [[1500], [-1500]],
  ])
})

test('a change of plan credits the days that are left at what they cost, and uses their orders up', async () => {
  const { clock, account, buy, status, balance } = await shop('noplan')
  const year = buy(premium, 'year')
  const month = buy(premium, 'month')
  clock.advance(292 * day)
  buy(basic, 'month')
  // The two orders bought 365 + 30 days, of which 103 are left after 292. The newest order is
  // counted first: its 30 days are worth the full 2500, and the other 73 are a fifth of the year's
  // 24,000. The new plan's 1500 comes off that, which leaves 5800.
  expect(balance()).toBe(2500 + 24_000 / 5 - 1500)
  // State 4 marks both orders as used up, since their remaining days went into the credit.
  expect([await status(year), await status(month), account.plan?.name]).toEqual([4, 4, 'Basic'])
})
