/*
 * Checks the outlines that RoundedPolygon joins from the curves of corners and edges. One test
 * runs through a table of shapes, comparing the number of curves and the start, and looking for
 * gaps. The others cover how corners share a side, normalizing, the default centre, refused input
 * and an outline without length.
 */
import { describe, expect, test } from 'vitest'
import { Cubic } from './cubic.ts'
import { MaterialShapes } from './material-shapes.ts'
import { directionFromAngle, Point } from './point.ts'
import { RoundedPolygon } from './rounded-polygon.ts'

const sharp = { radius: 0, smoothing: 0 }
/**
 * For the sharp square this is a vertex: that square is centred on the origin, so its first corner
 * lies at (0.5, 0.5).
 */
const center = new Point(0.5, 0.5)
const triangle = [0, 0, 10, 0, 5, 8]

describe('outlines', () => {
  // A first corner of three curves is split at the middle of its arc, which adds one curve. The
  // round triangle has 3 arcs, 3 edges and that one, so 7. The smooth square has 4 times 3 and
  // that one, so 13, as its edges have no length.
  const shapes: [string, RoundedPolygon, cubics: number, start: Point][] = [
    ['a sharp square', RoundedPolygon.rectangle(1, 1, sharp), 4, center],
    [
      'a triangle with round corners',
      RoundedPolygon.fromVertices(triangle, { radius: 0.5, smoothing: 0 }),
      7,
      new Point(0.4648025801301289, 0.2576157338035274),
    ],
    [
      'a smooth square, whose sides are used up',
      MaterialShapes.roundedSquare,
      13,
      new Point(0.95, 0.95).minus(new Point(1, 1).times(0.28 * (1 - Math.SQRT1_2))),
    ],
    [
      'a square rounded beyond its size, which is a circle',
      RoundedPolygon.rectangle(1, 1, { radius: 1, smoothing: 0 }),
      5,
      directionFromAngle(Math.PI / 4).times(0.5),
    ],
    ['the circle', MaterialShapes.circle, 11, new Point(1, 0.5)],
    ['the cookie with 9 sides', MaterialShapes.cookie9Sided, 19, new Point(0.5, 0.01415)],
    ['the cookie with 12 sides', MaterialShapes.cookie12Sided, 25, new Point(0.5, 0.00515)],
  ]

  test.each(shapes)('%s', (_, { cubics }, count, start) => {
    expect(cubics).toHaveLength(count)
    expect(cubics[0]!.anchor0.minus(start).getDistance()).toBeLessThan(0.001)
    for (const [index, cubic] of cubics.entries()) {
      const next = cubics[(index + 1) % count]!
      expect(next.anchor0.minus(cubic.anchor1).getDistance()).toBeLessThan(1e-12)
    }
    // The end must match exactly, because the chain sets the last curve's end to the first one's
    // start.
    expect(cubics.at(-1)!.anchor1).toEqual(cubics[0]!.anchor0)
  })
})

test('smoothing takes what the round corners leave of a side', () => {
  const square = MaterialShapes.roundedSquare
  // The curves of corner 0 reach the middles of two sides of length 0.9, so it gets 0.45 of each.
  const [before, , after] = square.features[0]!.cubics
  expect([before!.anchor0, after!.anchor1]).toEqual([new Point(0.95, 0.5), new Point(0.5, 0.95)])
})

test('the circle is round', () => {
  const distances = MaterialShapes.circle.cubics.flatMap((cubic) =>
    [0, 0.3, 0.5, 1].map((t) => cubic.pointOnCurve(t).minus(center).getDistance()),
  )
  expect(Math.min(...distances)).toBeCloseTo(0.5, 5)
  expect(Math.max(...distances)).toBeCloseTo(0.5, 5)
})

test('a normalized shape fills the unit square along its longer side', () => {
  // The bounds are 26 to 34 and -9 to -5, and the longer side is 8. So y becomes (-9 + 11) / 8 =
  // 0.25 and (-5 + 11) / 8 = 0.75.
  const wide = RoundedPolygon.rectangle(8, 4, sharp, new Point(30, -7)).normalized()
  expect(wide.calculateBounds()).toEqual({ minX: 0, minY: 0.25, maxX: 1, maxY: 0.75 })
  expect(wide.center).toEqual(center)
})

test('a centre that is not given is the mean of the points', () => {
  const { features, center: mean } = RoundedPolygon.fromVertices(triangle, sharp)
  expect(mean).toEqual(new Point(5, 8 / 3))
  expect(RoundedPolygon.fromFeatures(features).center).toEqual(mean)
})

test('what is no polygon is refused', () => {
  const cases: [() => unknown, string][] = [
    [
      () => RoundedPolygon.fromVertices([0, 0, 1, 1], sharp),
      'Polygons must have at least 3 vertices.',
    ],
    [
      () => RoundedPolygon.fromVertices([0, 0, 1, 0, 1, 1, 0], sharp),
      'The vertices array should have even size.',
    ],
    [() => RoundedPolygon.fromFeatures([]), 'Polygons must have at least 2 features.'],
  ]
  for (const [make, message] of cases) expect(make).toThrow(new RangeError(message))
})

test('an outline without any length is its centre', () => {
  // Curves without length are dropped while the chain is empty, which leaves a single line from
  // the centre to itself.
  const { cubics } = RoundedPolygon.fromVertices([3, 4, 3, 4, 3, 4], { radius: 1, smoothing: 1 })
  expect(cubics).toEqual([Cubic.straightLine(new Point(3, 4), new Point(3, 4))])
})
