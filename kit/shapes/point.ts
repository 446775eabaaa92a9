/** A place in the plane, or a direction with its length. */
export class Point {
  readonly x: number
  readonly y: number

  constructor(x: number, y: number) {
    this.x = x
    this.y = y
  }

  plus(other: Point): Point {
    return new Point(this.x + other.x, this.y + other.y)
  }

  minus(other: Point): Point {
    return new Point(this.x - other.x, this.y - other.y)
  }

  times(factor: number): Point {
    return new Point(this.x * factor, this.y * factor)
  }

  dividedBy(divisor: number): Point {
    return new Point(this.x / divisor, this.y / divisor)
  }

  dot(other: Point): number {
    return this.x * other.x + this.y * other.y
  }

  /** A quarter turn, clockwise on a screen. */
  rotate90(): Point {
    return new Point(-this.y, this.x)
  }

  getDistance(): number {
    return Math.sqrt(this.x * this.x + this.y * this.y)
  }

  /** The same direction with length 1. */
  getDirection(): Point {
    return this.dividedBy(this.getDistance())
  }
}

export type PointTransform = (point: Point) => Point

/** Lengths below this count as 0. */
export const distanceTolerance = 1e-5

export function interpolate(from: Point, to: Point, progress: number): Point {
  return new Point(
    from.x * (1 - progress) + to.x * progress,
    from.y * (1 - progress) + to.y * progress,
  )
}

export function directionFromAngle(angle: number): Point {
  return new Point(Math.cos(angle), Math.sin(angle))
}

/** Turns about the origin by an angle in radians, clockwise on a screen. */
export function rotated(angle: number): PointTransform {
  const cos = Math.cos(angle)
  const sin = Math.sin(angle)
  return ({ x, y }) => new Point(cos * x - sin * y, sin * x + cos * y)
}

export interface Bounds {
  readonly minX: number
  readonly minY: number
  readonly maxX: number
  readonly maxY: number
}

export function boundsOf(points: readonly Point[]): Bounds {
  const xs = points.map((point) => point.x)
  const ys = points.map((point) => point.y)
  return {
    minX: Math.min(...xs),
    minY: Math.min(...ys),
    maxX: Math.max(...xs),
    maxY: Math.max(...ys),
  }
}
