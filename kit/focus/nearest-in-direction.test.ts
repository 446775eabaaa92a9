/*
 * Checks nearestInDirection on a small made-up page, one arrow press per row of the table, with
 * undefined where nothing lies ahead.
 */
import { expect, test } from 'vitest'
import { type Direction, nearestInDirection } from './nearest-in-direction.ts'

const box = (name: string, left: number, top: number, width = 10, height = 10) => ({
  name,
  left,
  top,
  right: left + width,
  bottom: top + height,
})

/** A page with a bar, a card with two columns, and a dock in the middle below. */
const controls = [
  box('back', 0, 0),
  box('menu', 90, 0),
  box('wide row', 0, 20, 100),
  box('left', 0, 40, 45),
  box('right', 55, 42, 45),
  box('dock', 45, 90),
]

// From 'wide row' up, 'back' and 'menu' tie at 10 along and 45 aside, so the earlier candidate
// wins. From 'left' down, 'dock' only touches at x = 45, which isn't straight ahead, so it is
// found round the corner.
test.each<[from: string, direction: Direction, to: string | undefined]>([
  ['back', 'right', 'menu'],
  ['back', 'down', 'wide row'],
  ['wide row', 'down', 'left'],
  ['right', 'up', 'wide row'],
  ['right', 'left', 'left'],
  ['wide row', 'up', 'back'],
  ['wide row', 'left', undefined],
  ['left', 'down', 'dock'],
  ['dock', 'left', 'left'],
  ['menu', 'up', undefined],
])('from %s %s leads to %s', (from, direction, to) => {
  const others = controls.filter(({ name }) => name !== from)
  const start = controls.find(({ name }) => name === from)!
  expect(nearestInDirection(start, others, direction)?.name).toBe(to)
})
