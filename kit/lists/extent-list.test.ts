/*
 * Compares an `ExtentList` with a plain array that gets the same changes, whose offsets are simply
 * added up. The seed is fixed, so each run makes the same changes.
 */
import { expect, it } from 'vitest'
import { ExtentList } from './extent-list.ts'

it('finds offsets and items while extents and the length change', () => {
  const list = new ExtentList(10)
  list.resize(2)
  // The average is 50, which becomes the estimate for the others.
  let plain = [40, 60]
  list.learn([...plain.entries()])
  let seed = 7
  const random = (limit: number) => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % limit
  }
  for (const length of [2, 0, 1, 37, 64, 20, 1000, 999]) {
    plain = Array.from({ length }, (_, index) => plain[index] ?? 50)
    list.resize(length)
    // Lengths 0 and 1 have no pair of neighbours to change, so no turn is made.
    for (let turn = 0; turn < Math.min(length - 1, 200); turn++) {
      const index = random(length - 1)
      // The first extent may be 0, but the second is at least 25: `learn` ignores a set whose sum
      // is 0.
      const [one, other] = [random(4) * 25, 25 + random(4) * 25]
      plain.splice(index, 2, one, other)
      list.learn([
        [index, one],
        [index + 1, other],
      ])
    }
    let offset = 0
    for (const [index, extent] of plain.entries()) {
      expect(list.offsetForIndex(index)).toBe(offset)
      // An item without height begins where the next one does, so its offset can't lead back to
      // it.
      if (extent > 0) {
        expect(list.indexForOffset(offset)).toBe(index)
        expect(list.indexForOffset(offset + extent - 1)).toBe(index)
      }
      offset += extent
    }
    expect(list.offsetForIndex(length)).toBe(offset)
    expect(list.indexForOffset(offset)).toBe(length)
  }
})
