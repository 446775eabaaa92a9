/*
 * Checks that the sort keys grow in length without breaking their order.
 */
import { expect, test } from 'vitest'
import { generateNKeysBetween } from './indexing.ts'

test('counts through letters and digits, always upwards', () => {
  const keys = generateNKeysBetween(3907)
  // One digit gives 62 keys and two give 3844, so `c000` comes at index 3906.
  expect([0, 9, 10, 61, 62, 3905, 3906].map((index) => keys[index])).toEqual([
    'a0',
    'a9',
    'aA',
    'az',
    'b00',
    'bzz',
    'c000',
  ])
  expect(keys.every((key, index) => index === 0 || key > (keys[index - 1] as string))).toBe(true)
  expect(generateNKeysBetween(-1)).toEqual([])
})
