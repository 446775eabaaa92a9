/*
 * Checks the dock's geometry as plain numbers, without a browser.
 */
import { expect, test } from 'vitest'
import { dockLayout, fitLabels, lensRect } from './dock-layout.ts'

// In 150 pixels an even step would be 142 / 4 = 35.5, too narrow for a lens of 84. So the items
// are packed: (150 - 84) / 3 = 22 apart, after an inset of (84 - 22) / 2 = 31.
test.each([
  { width: 340, count: 4, inset: 4, lensWidth: 91, step: 83 },
  { width: 150, count: 4, inset: 31, lensWidth: 84, step: 22 },
  { width: 340, count: 1, inset: 4, lensWidth: 340, step: 332 },
])('the lens reaches both ends of $count items in $width px', ({ width, count, ...expected }) => {
  const layout = dockLayout(width, count)
  const at = (position: number) => lensRect(layout, 54, { position, lift: 0, jelly: 0 })
  expect(layout).toEqual(expected)
  expect([at(0).left, at(count - 1).right]).toEqual([0, width])
})

// The step of 83 leaves 79 for a label. 85 fits at 79 / 85, but 120 would need less than the
// lowest scale of 0.9 and is cut at 108.
test.each([
  { widths: [40, 79], scale: 1, areCut: [false, false] },
  { widths: [40, 85], scale: 79 / 85, areCut: [false, false] },
  { widths: [85, 120], scale: 0.9, areCut: [false, true] },
])('labels of $widths px shrink to $scale', ({ widths, ...expected }) => {
  expect(fitLabels(dockLayout(340, 4), widths)).toEqual(expected)
})
