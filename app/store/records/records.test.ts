/*
 * Feeds JSON in the API's form to the record readers, and checks the values and the helpers that
 * work on them. Plans tolerate unreadable prices, while orders and fees are refused when a field
 * is wrong. The later tests cover deadlines, fees and the ways to pay.
 */
import { expect, test } from 'vitest'
import type { JsonObject } from '../../common/records/json.ts'
import { parsePlanBenefits } from './benefits.ts'
import { checkoutCode, checkoutUri, isUsable } from './checkout.ts'
import { PlatformOrder, paymentSecondsRemaining } from './order.ts'
import { PlatformPaymentMethod, totalInCents } from './payment-method.ts'
import { PlatformPlan } from './plan.ts'
import { original, PlatformOrderQuote, sameAmounts } from './quote.ts'

/**
 * The smallest readable plan and order. The tests spread their changes over them, so each case
 * differs only in the named fields.
 */
const plan = { id: 7, show: true, sell: true, month_price: 1500 }
const order = { trade_no: 'A', status: 0, plan, period: 'month_price', total_amount: 1500 }

test('a plan has the prices and restrictions that can be read, and is sold only when all says so', () => {
  const read = (changes: JsonObject) => PlatformPlan.fromJson({ ...plan, ...changes })
  // The id is too large for an exact float, so it shows that ids stay bigints all the way.
  const { id, prices, purchaseRestrictions, available } = read({
    id: 2n ** 60n + 1n,
    quarter_price: '4000',
    half_year_price: 999.5,
    year_price: -1,
    reset_price: 0,
    purchase_restrictions: { month_price: 1, half_year_price: '' },
  })
  expect([id, available]).toEqual([2n ** 60n + 1n, true])
  // The text '4000' and the negative price are left out, 999.5 is rounded up, and 0 stays as a
  // real price.
  expect(Object.fromEntries(prices)).toEqual({ month: 1500, halfYear: 1000, resetTraffic: 0 })
  expect([...purchaseRestrictions.keys()]).toEqual(['halfYear'])
  // `show` must be exactly `true`, so 1 doesn't count. Without its only price, a plan isn't
  // available either.
  expect([read({ show: 1 }).available, read({ month_price: null }).available]).toEqual([
    false,
    false,
  ])
})

// Once a list item has text, everything outside the items is ignored, such as "Rest". An item may
// span lines, and a blank one is dropped.
test.for<[string | null, string[]]>([
  [
    '<ul><LI class="a">10\ndevices</li><li> </li><li>A &amp; B</li></ul>Rest',
    ['10\ndevices', 'A & B'],
  ],
  ['<p>Fast</p>Stable<p>Global<br/>&amp;lt;b&gt;', ['Fast', 'StableGlobal', '<b>']],
  [null, []],
])('the benefits of %j are %j', ([content, lines]) => {
  expect(parsePlanBenefits(content)).toEqual(lines)
})

// Defaults such as `or(0)` stand in for absent values, not for wrong ones. Even the unused `tags`
// of the plan make the whole order unreadable.
test.for<JsonObject>([
  { total_amount: '1500' },
  { total_amount: 1e300 },
  { balance_amount: '0' },
  { period: 'week_price' },
  { payment: 'card' },
  { plan: { ...plan, tags: 'new' } },
])('an order with %j is not read', (changes) => {
  expect(() => PlatformOrder.fromJson({ ...order, ...changes })).toThrow('expected')
})

test('a quote knows its kind and full price, and what a person has agreed to', () => {
  const amounts = {
    total_amount: 1000,
    balance_amount: 200,
    discount_amount: 100,
    surplus_amount: 500,
    surplus_credit: 800,
  }
  const read = (changes: JsonObject) => PlatformOrderQuote.fromJson({ ...amounts, ...changes })
  // A named `operation` wins over `type`, and a type without an entry in the map, such as 1, reads
  // as "new".
  expect(
    [read({ type: 3 }), read({ type: 1 }), read({ type: 2, operation: 'upgrade' })].map(
      (quote) => quote.operation,
    ),
  ).toEqual(['change', 'new', 'upgrade'])
  // The credit beyond the surplus counts as 0, so the first is 1000 + 200 + 100. In the second,
  // 500 - 100 adds 400.
  expect([original(read({})), original(read({ surplus_credit: 100 }))]).toEqual([1300, 1700])
  const others = [
    read({ expired_at: 5 }),
    read({ current_expired_at: 5 }),
    read({ type: 2 }),
    read({ surplus_credit: 0 }),
  ]
  expect(others.map((other) => sameAmounts(read({}), other))).toEqual([true, false, false, false])
})

// The clock below stands at 1000.8 seconds. A deadline of 1100 leaves 99.2, rounded up to 100; an
// order created at 500 is due at 1400, which leaves 400. An implausible deadline counts as
// unknown.
test.for<[JsonObject, number | null]>([
  [{ expires_at: 1100 }, 100],
  [{ expires_at: 900 }, 0],
  [{ created_at: 500 }, 400],
  [{ created_at: 0 }, null],
  [{ expires_at: 1e308 }, null],
  [{ expires_at: 1100, status: 1 }, null],
])('an order with %j has %j seconds left', ([changes, left]) => {
  const read = PlatformOrder.fromJson({ ...order, ...changes })
  expect(paymentSecondsRemaining(read, 1_000_800)).toBe(left)
})

test('a fee may be a text, but only that of a number', () => {
  const read = (percent: string) =>
    PlatformPaymentMethod.fromJson({
      id: 1,
      handling_fee_fixed: '12.5',
      handling_fee_percent: percent,
    })
  // 2.5 % of 1000 is 25, and the fixed 12.5 rounds to 13, so the fee is 38.
  expect(totalInCents(read('2.50'), 1000)).toBe(1038)
  // '1e9' is a proper number but exceeds the highest fee, as does '1e999', which becomes infinite.
  for (const text of ['', ' ', '0x10', 'NaN', 'Infinity', '1e999', '1e9', '2%']) {
    expect(() => read(text), text).toThrow('Invalid payment fee')
  }
})

test.for<[string, boolean]>([
  ['https://pay.test/a?b=c@d#e', true],
  ['HTTP://pay.test', true],
  ['https://ann@pay.test/', false],
  ['https://@pay.test/', false],
  ['https:///pay.test', false],
  ['https:pay.test', false],
  ['https://:443/', false],
  ['https://pay.test\\.evil.test', false],
  [' https://pay.test', false],
  ['https://pay.test/a\tb', false],
  ['https://pay.test/\u007f', false],
  ['ftp://pay.test', false],
  ['weixin://wxpay/bizpayurl?pr=1', false],
])('%j is a link to open: %s; it is a code in any case', ([data, isLink]) => {
  // Type 1 has no QR code to fall back on, so the answer is usable only if its URL is.
  expect(isUsable({ type: 1, data })).toBe(isLink)
  expect(checkoutUri({ type: 0, data })).toBe(isLink ? data : null)
  expect(checkoutCode({ type: 0, data })).toBe(data)
})

test('only `true` means that nothing is left to pay', () => {
  const answers = [
    { type: -1, data: true },
    { type: -1, data: 'true' },
    { type: 0, data: ' ' },
    { type: 2, data: 'https://pay.test' },
  ]
  expect(answers.map(isUsable)).toEqual([true, false, false, false])
})
