import { Cubic } from './cubic.ts'
import { distanceTolerance, interpolate, type Point } from './point.ts'

export interface CornerRounding {
  readonly radius: number
  /** From 0, a plain circular arc, to 1, where each side eases into the arc over as much again as the arc cuts off. */
  readonly smoothing: number
}

/** A side as seen from the corner: where it leads, and the direction of length 1. */
interface Side {
  readonly end: Point
  readonly direction: Point
}

/** One vertex of a polygon with what its rounding asks of the two sides that meet there. */
export class RoundedCorner {
  /** The length that the arc needs of each side. */
  readonly expectedRoundCut: number
  /** The length that the arc and its smoothing need of each side. */
  readonly expectedCut: number
  readonly #vertex: Point
  readonly #rounding: CornerRounding
  readonly #before: Side
  readonly #after: Side

  constructor(previous: Point, vertex: Point, next: Point, rounding: CornerRounding) {
    const toPrevious = previous.minus(vertex)
    const toNext = next.minus(vertex)
    this.#vertex = vertex
    this.#rounding = rounding
    this.#before = { end: previous, direction: toPrevious.getDirection() }
    this.#after = { end: next, direction: toNext.getDirection() }

    const cosine = this.#before.direction.dot(this.#after.direction)
    const sine = Math.sqrt(1 - cosine * cosine)
    // A side without length has no direction: its sine is not a number, and the corner stays sharp.
    this.expectedRoundCut = sine > 0.001 ? (rounding.radius * (cosine + 1)) / sine : 0
    this.expectedCut = (1 + rounding.smoothing) * this.expectedRoundCut
  }

  /** The corner's outline, given how much of the sides before and after it may be used. */
  getCubics(allowedBefore: number, allowedAfter: number): Cubic[] {
    const vertex = this.#vertex
    const { radius } = this.#rounding
    const allowed = Math.min(allowedBefore, allowedAfter)
    if (Math.min(this.expectedRoundCut, allowed, radius) < distanceTolerance) {
      return [Cubic.straightLine(vertex, vertex)]
    }

    const cut = Math.min(allowed, this.expectedRoundCut)
    const actualRadius = (radius * cut) / this.expectedRoundCut
    const bisector = this.#before.direction.plus(this.#after.direction).dividedBy(2).getDirection()
    const center = vertex.plus(bisector.times(Math.sqrt(actualRadius * actualRadius + cut * cut)))

    const easeIntoArc = (side: Side, opposite: Side, smoothing: number): Cubic => {
      const start = vertex.plus(side.direction.times(cut * (1 + smoothing)))
      const touch = vertex.plus(side.direction.times(cut))
      const oppositeTouch = vertex.plus(opposite.direction.times(cut))
      const aim = interpolate(touch, touch.plus(oppositeTouch).dividedBy(2), smoothing)
      const end = center.plus(aim.minus(center).getDirection().times(actualRadius))
      const tangent = end.minus(center).rotate90()
      const control1 = lineIntersection(side.end, side.direction, end, tangent) ?? touch
      return new Cubic(start, start.plus(control1.times(2)).dividedBy(3), control1, end)
    }
    const before = easeIntoArc(this.#before, this.#after, this.#smoothingWithin(allowedBefore))
    const after = easeIntoArc(
      this.#after,
      this.#before,
      this.#smoothingWithin(allowedAfter),
    ).reverse()
    return [before, Cubic.circularArc(center, before.anchor1, after.anchor0), after]
  }

  /** The arc takes its length first; the smoothing gets what is left. */
  #smoothingWithin(allowed: number): number {
    const { smoothing } = this.#rounding
    if (allowed > this.expectedCut) return smoothing
    if (allowed <= this.expectedRoundCut) return 0
    const wanted = this.expectedCut - this.expectedRoundCut
    return (smoothing * (allowed - this.expectedRoundCut)) / wanted
  }
}

function lineIntersection(
  point0: Point,
  direction0: Point,
  point1: Point,
  direction1: Point,
): Point | undefined {
  const normal = direction1.rotate90()
  const denominator = direction0.dot(normal)
  const numerator = point1.minus(point0).dot(normal)
  const parallel =
    Math.abs(denominator) < distanceTolerance ||
    Math.abs(denominator) < distanceTolerance * Math.abs(numerator)
  return parallel ? undefined : point0.plus(direction0.times(numerator / denominator))
}
