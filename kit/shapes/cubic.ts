/*
 * Holds the curves that outlines are built from and does the geometry on them: cutting, reversing,
 * moving, measuring the box. No method alters a curve once it is built; each returns new ones.
 * Both kinds of piece that a rounded corner needs, lines and arcs, are made as cubics, so that an
 * outline is one plain list which `pathFromCubics` can write out.
 */
import {
  type Bounds,
  boundsOf,
  distanceTolerance,
  interpolate,
  type Point,
  type PointTransform,
} from './point.ts'

/** One piece of an outline: a cubic Bézier curve between two anchors. */
export class Cubic {
  readonly anchor0: Point
  readonly control0: Point
  readonly control1: Point
  readonly anchor1: Point

  constructor(anchor0: Point, control0: Point, control1: Point, anchor1: Point) {
    this.anchor0 = anchor0
    this.control0 = control0
    this.control1 = control1
    this.anchor1 = anchor1
  }

  static straightLine(from: Point, to: Point): Cubic {
    // Controls at the thirds make the point move evenly along the line with t. With equal ends it
    // is a curve without length, which still marks a place.
    return new Cubic(from, interpolate(from, to, 1 / 3), interpolate(from, to, 2 / 3), to)
  }

  /** The shorter arc of a circle between two points on it. */
  static circularArc(center: Point, from: Point, to: Point): Cubic {
    const direction0 = from.minus(center).getDirection()
    const direction1 = to.minus(center).getDirection()
    const cosine = direction0.dot(direction1)
    // Below about 2.6 degrees an arc is hardly bent, and the division by `1 - cosine` further down
    // would come close to 0 by 0.
    if (cosine > 0.999) return Cubic.straightLine(from, to)

    const tangent0 = direction0.rotate90()
    const tangent1 = direction1.rotate90()
    // Tells to which side of `from` the other point lies; the sign then turns both handles, so
    // that the arc takes the short way round.
    const clockwise = tangent0.dot(to.minus(center)) >= 0
    const bend = Math.sqrt(2 * (1 - cosine)) - Math.sqrt(1 - cosine * cosine)
    // For a quarter circle of radius 1 the cosine is 0, and this gives 4 / 3 * (√2 - 1), about
    // 0.552.
    const length = (((from.minus(center).getDistance() * 4) / 3) * bend) / (1 - cosine)
    const handle = clockwise ? length : -length
    return new Cubic(from, from.plus(tangent0.times(handle)), to.minus(tangent1.times(handle)), to)
  }

  pointOnCurve(t: number): Point {
    const u = 1 - t
    return this.anchor0
      .times(u * u * u)
      .plus(this.control0.times(3 * t * u * u))
      .plus(this.control1.times(3 * t * t * u))
      .plus(this.anchor1.times(t * t * t))
  }

  /** The two pieces before and after `t`, which lie exactly on this one. */
  split(t: number): [Cubic, Cubic] {
    const { anchor0, control0, control1, anchor1 } = this
    const u = 1 - t
    const middle = this.pointOnCurve(t)
    // Both pieces get the same `middle`, so no gap opens between them.
    return [
      new Cubic(
        anchor0,
        interpolate(anchor0, control0, t),
        anchor0
          .times(u * u)
          .plus(control0.times(2 * u * t))
          .plus(control1.times(t * t)),
        middle,
      ),
      new Cubic(
        middle,
        control0
          .times(u * u)
          .plus(control1.times(2 * u * t))
          .plus(anchor1.times(t * t)),
        interpolate(control1, anchor1, t),
        anchor1,
      ),
    ]
  }

  reverse(): Cubic {
    return new Cubic(this.anchor1, this.control1, this.control0, this.anchor0)
  }

  /**
   * Replaces only the last anchor, for closing an outline exactly where rounding would leave a
   * tiny gap.
   */
  endingAt(anchor1: Point): Cubic {
    return new Cubic(this.anchor0, this.control0, this.control1, anchor1)
  }

  /**
   * Compares the anchors alone; where the controls lie does not count.
   */
  zeroLength(): boolean {
    return (
      Math.abs(this.anchor0.x - this.anchor1.x) < distanceTolerance &&
      Math.abs(this.anchor0.y - this.anchor1.y) < distanceTolerance
    )
  }

  transformed(transform: PointTransform): Cubic {
    return new Cubic(
      transform(this.anchor0),
      transform(this.control0),
      transform(this.control1),
      transform(this.anchor1),
    )
  }

  /** The box around its four points, in which the curve lies. */
  calculateBounds(): Bounds {
    const { anchor0, control0, control1, anchor1 } = this
    return boundsOf(this.zeroLength() ? [anchor0] : [anchor0, control0, control1, anchor1])
  }
}

/** A closed outline as SVG path data, which `d`, `Path2D` and the CSS function `path()` take. */
export function pathFromCubics(cubics: readonly Cubic[]): string {
  const [first] = cubics
  if (!first) return ''
  const curves = cubics.map(
    ({ control0, control1, anchor1 }) =>
      `C${control0.x} ${control0.y} ${control1.x} ${control1.y} ${anchor1.x} ${anchor1.y}`,
  )
  // Only the first anchor is written, as each curve starts where the last one ended. The list must
  // therefore be in order and without gaps.
  return `M${first.anchor0.x} ${first.anchor0.y}${curves.join('')}Z`
}
