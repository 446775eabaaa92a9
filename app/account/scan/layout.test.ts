/*
 * Checks `scanLayout` for four room sizes with a hint 40 pixels high, comparing just the sides
 * that each row names.
 */
import { expect, test } from 'vitest'
import { scanLayout } from './layout.ts'

test.each([
  ['a phone', 400, 800, { left: 66, top: 266, width: 268 }, { left: 168, top: 688 }],
  ['a phone on its side', 800, 360, { top: 38.8 }, { left: 712, top: 127.4 }],
  ['a large window', 1600, 1000, { left: 600, top: 300, width: 400 }, { left: 768, top: 888 }],
  ['no room at all', 100, 60, { width: 0 }, {}],
])('the window and the flashlight on %s', (_, width, height, window, torch) => {
  // The factor 0.67 gives fractions such as 241.2, which floating point may miss by a hair, hence
  // `closeTo`.
  const near = (box: object) =>
    Object.fromEntries(Object.entries(box).map(([name, value]) => [name, expect.closeTo(value)]))
  expect(scanLayout({ width, height, hintHeight: 40 })).toMatchObject({
    window: near(window),
    torch: near(torch),
  })
})
