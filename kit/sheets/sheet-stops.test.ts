/*
 * Checks both stops of a sheet in a room 800 pixels high, over content and keyboards of various
 * heights.
 */
import { expect, test } from 'vitest'
import { stopsOf } from './sheet-stops.ts'

// For 300 over 150, soft(0, 75) adds 18.75 to the wanted 450.
test.each([
  { content: Infinity, keyboard: 0, edges: [450, 720] },
  { content: 600, keyboard: 0, edges: [450, 600] },
  { content: 300, keyboard: 0, edges: [450, 450] },
  { content: 300, keyboard: 75, edges: [450, 450] },
  { content: 300, keyboard: 150, edges: [468.75, 468.75] },
  { content: 300, keyboard: 300, edges: [600, 600] },
  { content: Infinity, keyboard: 300, edges: [750, 790] },
  { content: 600, keyboard: 400, edges: [790, 790] },
])('content of $content over a keyboard of $keyboard has its top edge at $edges', (row) => {
  const { content, keyboard, edges } = row
  const stops = stopsOf({ width: 400, height: 800, keyboard }, content)
  // Stops count from the keyboard, edges from the window's end.
  expect(stops.map((stop) => stop + keyboard)).toEqual(edges)
})
