/*
 * Checks how amounts and order dates are written, and how percentages and shares are rounded to
 * whole cents.
 */
import { expect, test } from 'vitest'
import { formatStoreOrderDate } from '../labels.ts'
import { formatPlatformPrice, formatStoreOrderPrice, percentOf, shareOf } from './money.ts'

test.for([
  [0, '¥0', '¥0.00'],
  [5, '¥0.05', '¥0.05'],
  [1990, '¥19.90', '¥19.90'],
  [10_000, '¥100', '¥100.00'],
  [-101, '¥-1.01', '¥-1.01'],
  [1e20, '—', '—'],
] as const)('%i cents read %s on a tag and %s on a bill', ([cents, tag, bill]) => {
  expect([formatPlatformPrice(cents), formatStoreOrderPrice(cents)]).toEqual([tag, bill])
})

// The last row needs the exponent form: 1e-7 % of 500,000,000 is 0.5, which rounds to 1.
test.for([
  [4.1, 1500, 62],
  [-4.1, 1500, -62],
  [1, 50, 1],
  [1, 49, 0],
  [200, 7, 14],
  [1e-7, 500_000_000, 1],
] as const)('%d percent of %i cents are %i', ([percent, amount, part]) => {
  expect(percentOf(amount, percent)).toBe(part)
})

// 603 / 6 and 1206 / 12 are both 100.5.
test('half a cent a month is a whole one', () => {
  expect([shareOf(4000, 3), shareOf(603, 6), shareOf(1206, 12)]).toEqual([1333, 101, 101])
})

// Dates are shown eight hours ahead of UTC. Milliseconds passed as seconds give a dash.
test.for([
  [0, '1970-01-01 08:00'],
  [1_700_000_000, '2023-11-15 06:13'],
  [1_700_000_000_000, '—'],
  [1e300, '—'],
] as const)('the second %d is %s in the books', ([seconds, text]) => {
  expect(formatStoreOrderDate(seconds)).toBe(text)
})
