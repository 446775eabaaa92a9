/*
 * Checks goo outlines by asking a canvas which points their paths cover. Rows of pills are probed
 * at and beside their gap, and a card with a drop is compared with the distance field of the same
 * two shapes.
 */
import { expect, test } from 'vitest'
import type { Edges } from '../common/geometry.ts'
import { meltedField, roundedField } from './field.ts'
import { gooOutline } from './outline.ts'
import { gooPairDepth, gooPairOutline } from './pair-outline.ts'

/**
 * One pixel is enough, since nothing is drawn: `isPointInPath` works on the geometry alone.
 */
const context = new OffscreenCanvas(1, 1).getContext('2d')!

function box(left: number, top: number, width: number, height: number): Edges {
  return { left, top, right: left + width, bottom: top + height }
}

test.each([
  { gap: 3, strength: 8, looks: 'joined' },
  { gap: 5, strength: 8, looks: 'swollen' },
  { gap: 8, strength: 8, looks: 'apart' },
  { gap: 7, strength: 16, looks: 'joined' },
  { gap: 16, strength: 16, looks: 'apart' },
  { gap: 1, strength: 0, looks: 'apart' },
])('pills $gap apart with a strength of $strength are $looks', ({ gap, strength, looks }) => {
  const path = new Path2D(gooOutline([box(0, 0, 100, 44), box(100 + gap, 0, 44, 44)], [strength]))
  const covers = (x: number) => context.isPointInPath(path, x, 22)
  // Both points lie 0.2px beyond the facing ends of the pills, where there is cover only if they
  // swell. The middle of the gap is covered below half the strength: at a gap of 3 and a strength
  // of 8 the melted distance there is 1.5 - 8 / 4 = -0.5, at a gap of 5 it is 0.5.
  const swells = covers(100.2) && covers(99.8 + gap)
  expect(covers(100 + gap / 2) ? 'joined' : swells ? 'swollen' : 'apart').toBe(looks)
})

const card = box(0, 0, 160, 120)

test.each([
  { where: 'beside the card', drop: box(168, 30, 44, 44), reach: 28 },
  { where: 'at its corner', drop: box(150, -30, 44, 44), reach: 28 },
  { where: 'half within it', drop: box(40, -20, 90, 44), reach: 28 },
  { where: 'just within its edge', drop: box(112, 40, 44, 44), reach: 28 },
  { where: 'far from it', drop: box(200, 0, 44, 44), reach: 28 },
  { where: 'that melts with nothing', drop: box(150, 30, 44, 44), reach: 0 },
])('the outline with a drop $where has no holes and nothing astray', ({ drop, reach }) => {
  // With a reach of 0 this is the plain union of the two shapes.
  const field = meltedField(roundedField(card, 24), roundedField(drop), reach)
  for (const coarse of [false, true]) {
    const path = new Path2D(gooPairOutline(card, drop, coarse, 24, reach))
    const wrong = []
    for (let x = -19.7; x < 260; x += 2) {
      for (let y = -49.7; y < 140; y += 2) {
        const distance = field(x, y)
        // Points within 1.5px of the edge are left out, so the path may stray a little from the
        // exact field.
        if (Math.abs(distance) > 1.5 && context.isPointInPath(path, x, y) !== distance < 0)
          wrong.push([x, y])
      }
    }
    expect(wrong).toEqual([])
  }
})

test('a card swallows a drop that lies deep enough within it', () => {
  // The drop lies 30px inside the card on every side, 2px more than the reach. Its outline then
  // has to be a single contour, with one move.
  const drop = box(30, 30, 100, 60)
  expect(gooPairDepth(card, drop, 24, 28)).toBe(2)
  expect(gooPairOutline(card, drop, false, 24, 28).match(/M/g)).toHaveLength(1)
})
