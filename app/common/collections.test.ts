/*
 * Checks the helpers that return a changed copy of a list or a set.
 */
import { expect, test } from 'vitest'
import { addOrRemove, copyAndPut } from './collections.ts'

test('replaces the item that matches, or adds the new one at the front', () => {
  const isEven = (number: number) => number % 2 === 0
  // Both 2 and 4 are even, but only the first match is replaced.
  expect(copyAndPut([1, 2, 4], isEven, 6)).toEqual([1, 6, 4])
  expect(copyAndPut([1], isEven, 6)).toEqual([6, 1])
})

test('adds what is missing and removes what is there', () => {
  expect(addOrRemove(new Set(['a']), 'b')).toEqual(new Set(['a', 'b']))
  expect(addOrRemove(new Set(['a', 'b']), 'b')).toEqual(new Set(['a']))
})
