/*
 * Checks the way from two shapes to an outline between them, first as a whole and then step by
 * step. The first group morphs the circle into each target and compares the ends of the morph with
 * the shapes themselves. The tests after it feed small handmade values to the matching, the
 * mapping of positions and the cutting of curves, including input that must be refused.
 */
import { describe, expect, test } from 'vitest'
import type { Cubic } from './cubic.ts'
import { doMapping } from './feature-mapping.ts'
import { MaterialShapes } from './material-shapes.ts'
import { findCubicCutPoint, MeasuredPolygon } from './measured-polygon.ts'
import { Morph } from './morph.ts'
import { linearMap, validateProgress } from './outline-progress.ts'
import { RoundedPolygon } from './rounded-polygon.ts'

/**
 * Each of these getters computes its shape anew, so they are read once for all tests.
 */
const { circle, cookie9Sided, cookie12Sided, roundedSquare } = MaterialShapes
const cornersOf = (polygon: RoundedPolygon) => MeasuredPolygon.measurePolygon(polygon).features

describe('from the circle', () => {
  // A corner is used at most once, so there are no more pairs than either shape has corners. That
  // caps the cookie with 12 sides at the circle's 10.
  const cases: [string, RoundedPolygon, corners: number][] = [
    ['the cookie with 9 sides', cookie9Sided, 9],
    ['the cookie with 12 sides', cookie12Sided, 10],
    ['the rounded square', roundedSquare, 4],
    ['the circle itself', circle, 10],
  ]

  test.each(cases)('to %s', (_, target, corners) => {
    expect(doMapping(cornersOf(circle), cornersOf(target))).toHaveLength(corners)

    const morph = new Morph(circle, target)
    for (const [progress, shape] of [
      [0, circle],
      [1, target],
    ] as const) {
      const outline = morph.asCubics(progress)
      // Compared both ways: the first line finds parts that stray from the shape, the second parts
      // of the shape that the outline misses.
      expect(greatestGap(outline, shape.cubics)).toBeLessThan(0.002)
      expect(greatestGap(shape.cubics, outline)).toBeLessThan(0.002)
      // Equal to the last digit, since `asCubics` puts the first anchor in place of the last one.
      expect(outline.at(-1)!.anchor1).toEqual(outline[0]!.anchor0)
    }
  })
})

/** How far the points of one outline lie from the nearest point of another, at most. */
function greatestGap(outline: readonly Cubic[], other: readonly Cubic[]): number {
  const pointsOf = (cubics: readonly Cubic[], steps: number) =>
    cubics.flatMap((cubic) =>
      Array.from({ length: steps }, (_, step) => cubic.pointOnCurve(step / steps)),
    )
  // Sampled far more densely than the outline under test, so that the spacing of these points adds
  // little to the gap.
  const others = pointsOf(other, 100)
  return Math.max(
    ...pointsOf(outline, 5).map((point) =>
      Math.min(...others.map((near) => near.minus(point).getDistance())),
    ),
  )
}

test('corners that bend the other way are not matched', () => {
  // All corners share the same curves and so lie at distance 0; only position and bend can make a
  // difference.
  const at = (progress: number, convex: boolean) => ({
    progress,
    feature: { kind: 'corner' as const, convex, cubics: circle.features[0]!.cubics },
  })
  expect(doMapping([at(0.2, true)], [at(0.9, false)])).toEqual([
    [0, 0],
    [0.5, 0.5],
  ])
  const [, opposite] = doMapping([at(0.2, true)], [at(0.9, true)])
  // 0.2 + 0.5 is 0.7, and 0.9 + 0.5 wraps from 1.4 to 0.4.
  expect(opposite![0]).toBeCloseTo(0.7, 12)
  expect(opposite![1]).toBeCloseTo(0.4, 12)
  // The second target is needed: with one alone, the second corner at 0.2 would be skipped before
  // its position is compared.
  expect(() => doMapping([at(0.2, true), at(0.2, true)], [at(0.1, true), at(0.9, true)])).toThrow(
    "There can't be two features with the same progress.",
  )
})

test('positions that do not follow one another are refused', () => {
  const cases: [number[], string][] = [
    [[], 'List is empty.'],
    [[0.5], 'FloatMapping - Progress repeats a value: 0.5'],
    [[0.1, 0.6, 0.3], 'FloatMapping - Progress wraps more than once: 0.1, 0.6, 0.3'],
    [[1], 'FloatMapping - Progress outside of range: 1'],
  ]
  for (const [values, message] of cases) {
    expect(() => validateProgress(values)).toThrow(new RangeError(message))
  }
  expect(() => validateProgress([0.6, 0.9, 0.2])).not.toThrow()
})

test('a position is mapped linearly between the matched pairs', () => {
  expect(linearMap([0, 0.5], [0, 0.5], 0.3)).toBe(0.3)
  // 0.9 is a quarter of the way from 0.8 round to 0.2, and a quarter of the way from 0.5 round to
  // 0 is 0.625.
  expect(linearMap([0.8, 0.2], [0.5, 0], 0.9)).toBeCloseTo(0.625, 12)
  // The source range is too narrow to divide by, so the middle of the target range is expected; a
  // linear result would be 0.44.
  expect(linearMap([0.2, 0.2005], [0.4, 0.6], 0.2001)).toBeCloseTo(0.5, 12)
})

test('a curve is cut where its length is reached', () => {
  const [arc] = circle.cubics
  expect(findCubicCutPoint(arc!, 0)).toBe(0)
  // Far longer than the arc, so the cut stops at its end.
  expect(findCubicCutPoint(arc!, 10)).toBe(1)
})

test('an outline can begin anywhere on itself and nowhere else', () => {
  const measured = MeasuredPolygon.measurePolygon(cookie9Sided)
  const shifted = measured.cutAndShift(0.37)
  expect(shifted.cubics[0]!.startOutlineProgress).toBe(0)
  expect(shifted.cubics.at(-1)!.endOutlineProgress).toBe(1)
  // One more, as 0.37 falls inside a curve, whose two pieces now open and close the outline.
  expect(shifted.cubics).toHaveLength(measured.cubics.length + 1)
  expect(() => measured.cutAndShift(1.5)).toThrow('Cutting point is expected to be between 0 and 1')
})
