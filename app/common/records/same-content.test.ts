/*
 * Checks `sameContent` with one table, whose rows give the expected answer and the two values. The
 * `false` rows pair values that a looser comparison could confuse.
 */
import { expect, test } from 'vitest'
import { FixedList } from '../fixed-list.ts'
import { sameContent } from './same-content.ts'

// Member counts differ in both directions, since each side's extra keys are found by a loop of its
// own.
test.each<[same: boolean, a: unknown, b: unknown]>([
  [true, { a: [1n, { b: 'x' }], c: undefined }, { a: [1n, { b: 'x' }] }],
  [true, new Map([['a', { b: 1 }]]), new Map([['a', { b: 1 }]])],
  [true, new Set(['a', 'b']), new Set(['b', 'a'])],
  [true, new Date(5), new Date(5)],
  [true, Number.NaN, Number.NaN],
  [false, { a: 1 }, { a: 1, b: 2 }],
  [false, { a: 1, b: 2 }, { a: 1 }],
  [false, { a: null }, {}],
  [false, [1, 2], [1]],
  [false, [], {}],
  [false, 1, 1n],
  [false, new Map([['a', undefined]]), new Map([['b', undefined]])],
  [false, new Set(['a']), new Set(['b'])],
  [false, new Date(5), new Date(6)],
  [false, new FixedList(1), new FixedList(1)],
])('%s: %o and %o hold the same', (same, a, b) => {
  expect(sameContent(a, b)).toBe(same)
})
