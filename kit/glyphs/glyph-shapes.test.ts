/*
 * Checks the path data of the shape builders by the numbers in it, leaving the command letters
 * aside.
 */
import { expect, test } from 'vitest'
import { glyphArc, glyphLink, glyphPolygon, glyphPolyline } from './glyph-shapes.ts'

/** The numbers of a path, rounded to what an eye could tell apart. */
const numbersOf = (path: string) =>
  path.match(/-?[\d.]+(e-?\d+)?/g)!.map((number) => Math.round(Number(number) * 1000) / 1000)

test('a link stops short of the centres it joins', () => {
  expect(numbersOf(glyphLink('line', [0, 0], [10, 0]).path)).toEqual([4.2, 0, 5.8, 0])
})

test('a rounding takes its radius from both sides and at most half of each', () => {
  const square = (radius: number) =>
    glyphPolygon('body', [0, 0, radius], [10, 0, radius], [10, 10, radius], [0, 10, radius]).path
  expect(numbersOf(square(3)).slice(0, 8)).toEqual([3, 0, 7, 0, 10, 0, 10, 3])
  // A radius of 8 doesn't fit twice on a side of 10, so each corner takes 5 and the straight part
  // shrinks to a point.
  expect(numbersOf(square(8)).slice(0, 8)).toEqual([5, 0, 5, 0, 10, 0, 10, 5])
})

test('an open line keeps its ends', () => {
  // The radius of 9 at either end has no effect; just the middle corner is rounded.
  const { path } = glyphPolyline('line', [0, 0, 9], [10, 0, 2], [10, 10, 9])
  expect(numbersOf(path)).toEqual([0, 0, 8, 0, 10, 0, 10, 2, 10, 10])
})

test('an arc goes round the side that its angles name', () => {
  // A negative sweep runs anticlockwise, from the right over the top, 12, 7, to the left.
  const half = glyphArc('line', 12, 12, 5, 0, -Math.PI).path
  expect(numbersOf(half)).toEqual([17, 12, 5, 5, 0, 0, 0, 12, 7, 5, 5, 0, 0, 0, 7, 12])
})
