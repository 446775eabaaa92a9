/*
 * Checks the steps of 1024, the dropped ".0", and that TB, the last unit, keeps growing.
 */
import { expect, test } from 'vitest'
import { traffic } from './traffic-show.ts'

test.each([
  [0, '0', 'B'],
  [1023, '1023', 'B'],
  [1536, '1.5', 'KB'],
  [100 * 1024 ** 2, '100', 'MB'],
  [5000 * 1024 ** 4, '5000', 'TB'],
])('shows %i bytes as %s %s', (bytes, value, unit) => {
  expect(traffic(bytes)).toEqual({ value, unit })
})
