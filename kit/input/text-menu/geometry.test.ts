/*
 * Checks how many cells fit and where bar and card land, with numbers worked out by hand.
 */
import { expect, test } from 'vitest'
import { editMenuGeometry } from './geometry.ts'

/**
 * Together 290, so a bar of all four needs 298 with its 8 of padding.
 */
const widths = [60, 70, 70, 90]

// One pixel less than 298 drops a cell: 200 + 8 + 36 for "more" is 244.
test.each([
  { right: 314, line: 100, cells: 4, bar: { left: 16, top: 135, width: 298 } },
  { right: 313, line: 500, cells: 3, bar: { left: 28, top: 441, width: 244 } },
  { right: 96, line: 100, cells: 1, bar: { left: 16, top: 135, width: 80 } },
])(
  'up to $right px it has $cells cells, beside a line at $line',
  ({ right, line, ...expected }) => {
    const selection = { left: 140, top: line, right: 160, bottom: line + 20 }
    const area = { left: 16, top: 0, right, bottom: 800 }
    expect(editMenuGeometry(widths, selection, area)).toMatchObject(expected)
  },
)

test('over a keyboard, bar and card stay within what is left', () => {
  // Neither side has room, so the bar is pushed up from 105 to 86.
  const selection = { left: 140, top: 30, right: 160, bottom: 90 }
  const { bar, card } = editMenuGeometry(widths, selection, {
    left: 16,
    top: 0,
    right: 300,
    bottom: 130,
  })
  expect([bar.top, card.top, card.height]).toEqual([86, 0, 130])
})
