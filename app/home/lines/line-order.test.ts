/*
 * Checks the order of lines within and between countries, using a short text notation that is
 * parsed into the described fields and joined again for comparison.
 */
import { expect, test } from 'vitest'
import { orderSimpleLines } from './line-order.ts'

/** Sorts lines such as "JP 120", each with its country and the result of its delay test. */
const order = (lines: string) =>
  orderSimpleLines(lines.split(', '), (line) => {
    const [group = '', result = ''] = line.split(' ')
    // A result that isn't an integer leaves the delay null, so "locked1" and "locked2" are locked
    // lines that can still be told apart.
    const delay = /^-?\d+$/.test(result) ? Number(result) : null
    return { group, delay, isLocked: result.startsWith('locked') }
  }).join(', ')

test.each([
  ['JP 120, HK, JP 80, US -1, HK 200, US', 'JP 80, JP 120, HK 200, HK, US, US -1'],
  ['JP 0, HK, US locked, FR 5, JP locked, JP', 'FR 5, JP, JP 0, JP locked, HK, US locked'],
  ['US locked1, JP locked1, US locked2', 'US locked1, US locked2, JP locked1'],
  ['US 50, JP 50, JP 40, US 40', 'US 40, US 50, JP 40, JP 50'],
])('the best lines of the best countries come first: %s', (lines, ordered) => {
  expect(order(lines)).toBe(ordered)
})
