/*
 * Checks the limit of `FixedList`, how its states share one array and tell themselves apart by
 * revision, and when the copy behind `list` is renewed.
 */
import { expect, test } from 'vitest'
import { FixedList } from './fixed-list.ts'

test('keeps the newest items, or all without a limit', () => {
  expect(new FixedList(3, [1, 2, 3, 4, 5]).list).toEqual([3, 4, 5])
  expect(new FixedList(0, [1, 2, 3, 4, 5]).list).toEqual([1, 2, 3, 4, 5])

  let log = new FixedList<number>(5000)
  for (let line = 0; line < 5001; line++) log = log.append(line)
  // The last item, 5000, pushes out the first, 0, so the list starts at 1.
  expect([log.list.length, log.at(0), log.at(4999)]).toEqual([5000, 1, 5000])
})

test('a change gives a new state over the same items', () => {
  const before = new FixedList(3, ['a'])
  const first = before.append('b')
  const second = before.append('c')
  expect(first.list).toEqual(['a', 'b', 'c'])
  // Both were made from `before` and have revision 1 over the same array, so they are equal, and
  // `first` shows the later "c" too.
  expect(first.equals(second)).toBe(true)
  expect(first.equals(before)).toBe(false)

  const replaced = second.replace(new Map([[1, 'B']]))
  expect(replaced.list).toEqual(['a', 'B', 'c'])
  expect(replaced.equals(second)).toBe(false)
  expect(() => replaced.replace(new Map([[3, 'D']]))).toThrow(RangeError)

  const copy = replaced.copyWith()
  expect(copy.equals(replaced)).toBe(false)
  // This empties the shared array; the copy has its own.
  replaced.clear()
  expect([replaced.list, copy.list]).toEqual([[], ['a', 'B', 'c']])
})

test('copies the items once for each change', () => {
  const items = new FixedList(0, [1])
  const view = items.list
  expect(items.list).toBe(view)
  items.add(2)
  // Adding drops the cached view, but the array handed out earlier stays as it was.
  expect([view, items.list]).toEqual([[1], [1, 2]])
})
