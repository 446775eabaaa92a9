/*
 * Builds the shapes of glyphs as SVG path data in the units of their box. Boxes, ovals and
 * polygons also get a depth, which `GlyphIcon` hands to the filling of a body; open shapes have
 * none. Polylines and polygons share `roundedCorners`, which finds where each rounding begins and
 * ends, and `turn`, which writes it as a curve.
 */
import { boundsOf, Point } from '../shapes/point.ts'
import { smoothRectangle } from '../shapes/smooth-rectangle.ts'
import type { GlyphRole, GlyphShape } from './glyph.ts'

export function filled(shape: GlyphShape): GlyphShape {
  return { ...shape, filled: true }
}

export function glyphBox(
  role: GlyphRole,
  left: number,
  top: number,
  right: number,
  bottom: number,
  radius: number,
): GlyphShape {
  return {
    role,
    path: smoothRectangle(left, top, right, bottom, radius),
    depth: Math.min(right - left, bottom - top) / 2,
  }
}

export function glyphCircle(role: GlyphRole, x: number, y: number, radius: number): GlyphShape {
  return glyphOval(role, x - radius, y - radius, x + radius, y + radius)
}

export function glyphOval(
  role: GlyphRole,
  left: number,
  top: number,
  right: number,
  bottom: number,
): GlyphShape {
  // Two half ovals, over the top to the right and back below, because an arc that ends where it
  // starts draws nothing.
  const radii = `${(right - left) / 2} ${(bottom - top) / 2}`
  const middle = (top + bottom) / 2
  return {
    role,
    path: `M${left} ${middle}A${radii} 0 0 1 ${right} ${middle}A${radii} 0 0 1 ${left} ${middle}Z`,
    depth: Math.min(right - left, bottom - top) / 2,
  }
}

/** A part of a circle. Its angles are in radians, from the right and clockwise. */
export function glyphArc(
  role: GlyphRole,
  x: number,
  y: number,
  radius: number,
  startAngle: number,
  sweepAngle: number,
): GlyphShape {
  const at = (angle: number) => `${x + radius * Math.cos(angle)} ${y + radius * Math.sin(angle)}`
  // In two halves: path data can't tell a whole circle from none.
  const arc = `A${radius} ${radius} 0 0 ${sweepAngle > 0 ? 1 : 0} `
  // Each half spans at most half a circle for sweeps up to a full turn, so the large-arc flag can
  // stay 0.
  const middle = startAngle + sweepAngle / 2
  return {
    role,
    path: `M${at(startAngle)}${arc}${at(middle)}${arc}${at(startAngle + sweepAngle)}`,
  }
}

/** A link between two circles, which stops short of both centres. */
export function glyphLink(role: GlyphRole, from: GlyphVertex, to: GlyphVertex): GlyphShape {
  const start = new Point(from[0], from[1])
  const end = new Point(to[0], to[1])
  // The centres have to be more than 8.4 apart, or the two ends pass each other. A radius in
  // either vertex is ignored.
  const gap = end.minus(start).getDirection().times(4.2)
  return { role, path: `M${text(start.plus(gap))}L${text(end.minus(gap))}` }
}

/**
 * The bounds of the path aren't worked out, so there is no depth.
 */
export function glyphPath(role: GlyphRole, path: string): GlyphShape {
  return { role, path }
}

/** A corner of a polyline and the radius that rounds it. */
export type GlyphVertex = readonly [x: number, y: number, radius?: number]

export function glyphPolyline(role: GlyphRole, ...vertices: readonly GlyphVertex[]): GlyphShape {
  // The corners are worked out as if the line were closed. That is harmless for the first and
  // last, as just their vertex is used.
  const corners = roundedCorners(vertices)
  const { vertex: first } = corners[0]!
  const { vertex: last } = corners.at(-1)!
  const path = `M${text(first)}${corners.slice(1, -1).map(turn).join('')}L${text(last)}`
  return { role, path }
}

/**
 * Starts where the rounding of the first corner ends and turns that corner last, so the path
 * closes exactly at its start. The depth comes from the unrounded corners: bounds of 15 by 18.1
 * give 7.5.
 */
export function glyphPolygon(role: GlyphRole, ...vertices: readonly GlyphVertex[]): GlyphShape {
  const [first, ...others] = roundedCorners(vertices)
  const { minX, minY, maxX, maxY } = boundsOf(vertices.map(([x, y]) => new Point(x, y)))
  return {
    role,
    path: `M${text(first!.exit)}${[...others, first!].map(turn).join('')}Z`,
    depth: Math.min(maxX - minX, maxY - minY) / 2,
  }
}

interface Corner {
  readonly entry: Point
  readonly vertex: Point
  readonly exit: Point
}

/** A rounding takes at most half of the sides beside it. */
function roundedCorners(vertices: readonly GlyphVertex[]): Corner[] {
  const points = vertices.map(([x, y]) => new Point(x, y))
  return points.map((vertex, index) => {
    const radius = vertices[index]![2] ?? 0
    // Neighbouring vertices have to differ: a side without length divides 0 by 0 and puts NaN into
    // the path. With the cap at half a side, two roundings on one side can touch but not overlap.
    // A radius of 0 leaves entry and exit on the vertex, which makes a sharp corner.
    const towards = (neighbour: Point) => {
      const side = neighbour.minus(vertex)
      const length = side.getDistance()
      return vertex.plus(side.times(Math.min(radius, length / 2) / length))
    }
    return {
      entry: towards(points.at(index - 1)!),
      vertex,
      exit: towards(points[(index + 1) % points.length]!),
    }
  })
}

/**
 * The vertex is the control point of the curve, so the rounding leaves along one side and arrives
 * along the other.
 */
function turn({ entry, vertex, exit }: Corner): string {
  return `L${text(entry)}Q${text(vertex)} ${text(exit)}`
}

function text({ x, y }: Point): string {
  return `${x} ${y}`
}
