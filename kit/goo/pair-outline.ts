import type { Edges } from '../common/geometry.ts'
import { directionFromAngle, Point } from '../shapes/point.ts'
import { blobContour, polygonContour } from './contours.ts'
import { findEdge, meltedField, pillRadius, roundedField } from './field.ts'

/**
 * The outline of a card and a pill-shaped drop that melt into each other, as SVG path data. A bridge joins them where the
 * gap is narrower than `reach`. `radius` is that of the card's corners. `coarse` takes half the time.
 */
export function gooPairOutline(
  card: Edges,
  drop: Edges,
  coarse: boolean,
  radius: number,
  reach: number,
): string {
  if (gooPairDepth(card, drop, radius, reach) >= 0) return blobContour(card, radius)
  if (gooPairDepth(drop, card, pillRadius(drop), reach) >= 0) return blobContour(drop)
  const both = blobContour(card, radius) + blobContour(drop)
  if (reach <= 0 || pillRadius(drop) <= 0) return both

  const [count, tolerance] = coarse ? [64, 0.15] : [128, 0.05]
  const center = new Point((drop.left + drop.right) / 2, (drop.top + drop.bottom) / 2)
  const cast = rayCaster(card, drop, center, radius, reach)
  const fans = runsNearCard(castAround(cast, count, tolerance)).map((run) =>
    polygonContour([center, ...simplified(cornersOf(run), tolerance)]),
  )
  return both + fans.join('')
}

/** How deep the whole drop lies within the card, less `margin`. At 0 and above, the card covers it. */
export function gooPairDepth(card: Edges, drop: Edges, radius: number, margin: number): number {
  const toCard = roundedField(card, radius)
  const { left, top, right, bottom } = drop
  const corners = [
    toCard(left, top),
    toCard(right, top),
    toCard(right, bottom),
    toCard(left, bottom),
  ]
  return -Math.max(...corners) - margin
}

/** Where a ray from the drop's centre ends: deep in the card, on the bridge, or clear of both. */
interface Ray {
  readonly ends: 'deep' | 'flowing' | 'clear'
  /** Where the ray crosses the outline; missing where the points of its neighbours are enough. */
  readonly point?: Point
}

type Cast = (turn: number) => Required<Ray>

function rayCaster(card: Edges, drop: Edges, center: Point, radius: number, reach: number): Cast {
  const toCard = roundedField(card, radius)
  const field = meltedField(toCard, roundedField(drop), reach)
  const longerSide = (box: Edges) => Math.max(box.right - box.left, box.bottom - box.top)
  const longest = longerSide(drop) / 2 + longerSide(card) + reach

  const march = ({ x, y }: Point): number => {
    const fieldAt = (way: number) => field(center.x + x * way, center.y + y * way)
    let inside = 0
    for (let way = 0; way < longest; ) {
      const depth = toCard(center.x + x * way, center.y + y * way)
      if (depth < -reach) return way
      const distance = fieldAt(way)
      if (distance >= 0) return findEdge(inside, way, 4, fieldAt)
      inside = way
      way += Math.max(0.5, Math.min(-distance, depth + reach))
    }
    return inside
  }
  return (turn) => {
    const direction = directionFromAngle(2 * Math.PI * turn)
    const point = center.plus(direction.times(march(direction)))
    const depth = toCard(point.x, point.y)
    return { point, ends: depth < -reach ? 'deep' : depth < reach ? 'flowing' : 'clear' }
  }
}

/** Casts every fourth ray, and those between only where the outline bends or changes its kind. */
function castAround(cast: Cast, count: number, tolerance: number): Ray[] {
  const rays: Ray[] = []
  const refine = (start: number, first: Required<Ray>, end: number, last: Required<Ray>) => {
    rays[start] = first
    if (end - start <= 1) return
    for (let index = start + 1; index < end; index++) rays[index] = { ends: first.ends }
    if (first.ends === last.ends && first.ends !== 'flowing') return
    const middle = (start + end) / 2
    const between = cast(middle / count)
    rays[middle] = between
    const flows = [first, between, last].every(({ ends }) => ends === 'flowing')
    if (flows && offChord(first.point, last.point, between.point) <= tolerance) return
    refine(start, first, middle, between)
    refine(middle, between, end, last)
  }
  const spokes = Array.from({ length: count / 4 }, (_, spoke) => cast((4 * spoke) / count))
  for (const [spoke, ray] of spokes.entries()) {
    refine(4 * spoke, ray, 4 * spoke + 4, spokes[(spoke + 1) % spokes.length]!)
  }
  return rays
}

function runsNearCard(rays: readonly Ray[]): Ray[][] {
  const start = Math.max(
    rays.findIndex(({ ends }) => ends === 'clear'),
    0,
  )
  const runs: Ray[][] = [[]]
  for (const ray of [...rays.slice(start), ...rays.slice(0, start + 1)]) {
    if (ray.ends === 'clear') runs.push([])
    else runs.at(-1)!.push(ray)
  }
  return runs.filter((run) => run.length > 3)
}

/** What lies deep in the card is covered by it, and needs no corners of its own. */
function cornersOf(run: readonly Ray[]): Point[] {
  const isCovered = (index: number) => [-1, 0, 1].every((by) => run[index + by]?.ends === 'deep')
  return run.flatMap(({ point }, index) => (point && !isCovered(index) ? [point] : []))
}

/** Simplifies a polyline within the tolerance (Ramer–Douglas–Peucker). */
function simplified(points: readonly Point[], tolerance: number): readonly Point[] {
  if (points.length < 3) return points
  const [first, last] = [points[0]!, points.at(-1)!]
  const distances = points.map((point) => offChord(first, last, point))
  const greatest = Math.max(...distances)
  if (greatest <= tolerance) return [first, last]
  const farthest = distances.indexOf(greatest)
  return [
    ...simplified(points.slice(0, farthest + 1), tolerance),
    ...simplified(points.slice(farthest), tolerance).slice(1),
  ]
}

function offChord(from: Point, to: Point, point: Point): number {
  const chord = to.minus(from)
  const length = chord.getDistance()
  const way = point.minus(from)
  return length === 0 ? way.getDistance() : Math.abs(chord.rotate90().dot(way)) / length
}
