/*
 * Checks that lineRegionOf matches upper-case codes only and otherwise answers 'other'.
 */
import { expect, test } from 'vitest'
import { lineRegionOf } from './region.ts'

test('knows where in the world a country is', () => {
  expect(['HK', 'TR', 'hk', ''].map(lineRegionOf)).toEqual([
    'eastAsia',
    'middleEast',
    'other',
    'other',
  ])
})
