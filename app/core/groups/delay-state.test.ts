/*
 * Checks the order that `compareTo` gives to mixed delays.
 */
import { expect, test } from 'vitest'
import { compareTo } from './delay-state.ts'

test('sorts the quickest first, failures last, and a group before a proxy', () => {
  // Only the second 35 is a group, so its place shows how the tie is broken.
  const states = [120, 0, -1, 35, -2, 35].map((delay, index) => ({ delay, group: index === 5 }))
  const sorted = states.toSorted(compareTo).map(({ delay, group }) => (group ? 'group' : delay))
  expect(sorted).toEqual(['group', 35, 120, 0, -1, -2])
})
