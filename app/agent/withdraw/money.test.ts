/*
 * Pins down how typed amounts become cents, how the amount field cleans its text, how a payout is
 * estimated and which texts pass as a TRON address. The functions are pure, so the tests are
 * tables of inputs and results, with the withdrawal rule taken from a sample overview.
 */
import { expect, test } from 'vitest'
import { sampleAddress } from '../../../service/agent/terms.ts'
import { overviewWith } from '../testing/overview.ts'
import { estimateAgentWithdrawal, filterAmount, parseAgentYuan } from './money.ts'
import { isTronAddress } from './tron-address.ts'

test('yuan are read from their digits', () => {
  expect(['19.99', '12.', ' 3.1 ', '0012', '999999999.99'].map(parseAgentYuan)).toEqual([
    1999n,
    1200n,
    310n,
    1200n,
    99_999_999_999n,
  ])
  // Rejected rather than repaired: a missing whole part, a third decimal, separators, signs,
  // exponents and a tenth digit.
  expect(['', '.5', '1.234', '1,000', '-1', '1e3', '1234567890'].map(parseAgentYuan)).toEqual(
    Array(7).fill(null),
  )
})

test.each([
  ['12,', ',', '12.'],
  ['12，', '，', '12.'],
  ['12、', '、', '12.'],
  ['100。', '。', '100.'],
  ['100．5', '100．5', '100.5'],
  ['100٫5', '100٫5', '100.5'],
  ['1,000', ',', '1.00'],
  ['5,000', '5,00', '5.00'],
  ['5、000.25', '5、00', '5.00'],
  ['12.5,', ',', '12.5'],
  ['12.345', '5', '12.34'],
  ['1234567890', '0', '123456789'],
  ['12,50', '12,50', '12.50'],
  ['1,000', '1,000', '1000'],
  ['1,234.56', '1,234.56', '1234.56'],
  ['1.234,56', '1.234,56', ''],
  ['100,00,000', '100,00,000', ''],
])('the amount field changes %j, after %j was inserted, to %j', (text, inserted, kept) => {
  // The inserted part matters: "1,000" becomes "1.00" when just the comma was typed, since that
  // comma is a decimal point, but "1000" when the whole text was pasted.
  expect(filterAmount(text, inserted)).toBe(kept)
})

test.each([
  [10_000n, '7.2', 1388n, 100n, 1288n],
  [19_999n, '7.2', 2777n, 100n, 2677n],
  [20_000n, '7.2', 2777n, 0n, 2777n],
  [500n, '7.2', 69n, 100n, 0n],
  [30_000n, '7.15', 4195n, 0n, 4195n],
])('%s cents at %s are %s, less %s', (amount, cny_per_usdt, converted, fee, payout) => {
  // The sample rule waives the fee from 20,000 cents on, so the rows sit on both sides of that
  // limit. Each division rounds down: 10,000 / 7.2 gives 1388, and the fee of 1.009 counts as 100.
  // A payout of 69 − 100 becomes 0, not negative.
  const { withdraw } = overviewWith({}, {}, { cny_per_usdt, fee_usdt: '1.009' }).rules
  expect(estimateAgentWithdrawal(amount, withdraw)).toEqual({ converted, fee, payout })
})

test('an address with any character changed, added or missing is none', () => {
  // Replaces one character at a time, at every position; a "z" becomes "y" so that the text really
  // changes.
  const changed = Array.from(sampleAddress, (sign, at) =>
    Array.from(sampleAddress)
      .with(at, sign === 'z' ? 'y' : 'z')
      .join(''),
  )
  // One character short, one too long, and one made of zeros, which the Base58 alphabet doesn't
  // contain.
  const others = [sampleAddress.slice(0, -1), `${sampleAddress}1`, `T${'0'.repeat(33)}`]
  expect([sampleAddress, ...changed, ...others].filter(isTronAddress)).toEqual([sampleAddress])
})
