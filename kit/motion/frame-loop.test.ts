/*
 * Checks `frameIntervalOf`: 2000 / 120 is cut to 16.666, not rounded, and unusable rates give 0.
 */
import { expect, test } from 'vitest'
import { frameIntervalOf, refreshRate } from './frame-loop.ts'

test('two frames take as long as the display needs for them', () => {
  expect([60, 90, 120].map(frameIntervalOf)).toEqual([33.333, 22.222, 16.666])
  expect([refreshRate(), -60, Number.NaN].map(frameIntervalOf)).toEqual([0, 0, 0])
})
