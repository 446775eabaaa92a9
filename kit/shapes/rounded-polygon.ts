import { type CornerRounding, RoundedCorner } from './corner-rounding.ts'
import { Cubic, pathFromCubics } from './cubic.ts'
import { type Bounds, directionFromAngle, Point, type PointTransform } from './point.ts'

/** A piece of an outline that keeps its meaning while one shape turns into another. */
export type Feature = CornerFeature | EdgeFeature

export interface CornerFeature {
  readonly kind: 'corner'
  readonly convex: boolean
  readonly cubics: readonly Cubic[]
}

export interface EdgeFeature {
  readonly kind: 'edge'
  readonly cubics: readonly Cubic[]
}

const origin = new Point(0, 0)

/** A closed shape with rounded corners. It never changes and may be shared. */
export class RoundedPolygon {
  /** Corner 0, the edge to corner 1, corner 1, and so on round the shape. */
  readonly features: readonly Feature[]
  readonly center: Point
  /** The outline without gaps, from the middle of corner 0 round to it again. */
  readonly cubics: readonly Cubic[]

  private constructor(features: readonly Feature[], center: Point) {
    this.features = features
    this.center = center
    this.cubics = chainOf(features, center)
  }

  /** Unless a centre is given, it is the mean of the points where the features' curves begin. */
  static fromFeatures(features: readonly Feature[], center?: Point): RoundedPolygon {
    if (features.length < 2) throw new RangeError('Polygons must have at least 2 features.')
    return new RoundedPolygon(
      features,
      center ?? calculateCenter(features.flatMap(({ cubics }) => cubics.map((c) => c.anchor0))),
    )
  }

  /** Takes x and y of every vertex in turn. Unless a centre is given, it is the mean of the vertices. */
  static fromVertices(
    coordinates: readonly number[],
    rounding: CornerRounding,
    center?: Point,
  ): RoundedPolygon {
    if (coordinates.length < 6) throw new RangeError('Polygons must have at least 3 vertices.')
    if (coordinates.length % 2 !== 0) {
      throw new RangeError('The vertices array should have even size.')
    }
    const vertices = Array.from(
      { length: coordinates.length / 2 },
      (_, index) => new Point(coordinates[2 * index]!, coordinates[2 * index + 1]!),
    )
    return new RoundedPolygon(featuresOf(vertices, rounding), center ?? calculateCenter(vertices))
  }

  /** A regular polygon; its first vertex lies to the right of the centre. */
  static fromVerticesNum(
    count: number,
    radius: number,
    center: Point,
    rounding: CornerRounding,
  ): RoundedPolygon {
    return RoundedPolygon.fromVertices(
      onCircles([radius], (2 * Math.PI) / count, count, center),
      rounding,
      center,
    )
  }

  /** A circle that still has corners to match with those of another shape. */
  static circle(count: number, radius: number, center: Point): RoundedPolygon {
    const polygonRadius = radius / Math.cos(Math.PI / count)
    return RoundedPolygon.fromVerticesNum(count, polygonRadius, center, { radius, smoothing: 0 })
  }

  static star(
    count: number,
    radius: number,
    innerRadius: number,
    rounding: CornerRounding,
    center: Point = origin,
  ): RoundedPolygon {
    return RoundedPolygon.fromVertices(
      onCircles([radius, innerRadius], Math.PI / count, 2 * count, center),
      rounding,
      center,
    )
  }

  static rectangle(
    width: number,
    height: number,
    rounding: CornerRounding,
    center: Point = origin,
  ): RoundedPolygon {
    const left = center.x - width / 2
    const right = center.x + width / 2
    const top = center.y - height / 2
    const bottom = center.y + height / 2
    return RoundedPolygon.fromVertices(
      [right, bottom, left, bottom, left, top, right, top],
      rounding,
      center,
    )
  }

  transformed(transform: PointTransform): RoundedPolygon {
    return new RoundedPolygon(
      this.features.map((feature) => ({
        ...feature,
        cubics: feature.cubics.map((cubic) => cubic.transformed(transform)),
      })),
      transform(this.center),
    )
  }

  calculateBounds(): Bounds {
    const bounds = this.cubics.map((cubic) => cubic.calculateBounds())
    return {
      minX: Math.min(...bounds.map(({ minX }) => minX)),
      minY: Math.min(...bounds.map(({ minY }) => minY)),
      maxX: Math.max(...bounds.map(({ maxX }) => maxX)),
      maxY: Math.max(...bounds.map(({ maxY }) => maxY)),
    }
  }

  /** The same shape in the unit square: it fills the longer dimension and is centred in the other. */
  normalized(): RoundedPolygon {
    const { minX, minY, maxX, maxY } = this.calculateBounds()
    const width = maxX - minX
    const height = maxY - minY
    const side = Math.max(width, height)
    const offset = new Point((side - width) / 2 - minX, (side - height) / 2 - minY)
    return this.transformed((point) => point.plus(offset).dividedBy(side))
  }

  toPath(): string {
    return pathFromCubics(this.cubics)
  }
}

/** The mean of the points. */
function calculateCenter(points: readonly Point[]): Point {
  return points.reduce((sum, point) => sum.plus(point), origin).dividedBy(points.length)
}

/** Coordinates of points at equal angles, each on the next of the circles in turn. */
function onCircles(radii: readonly number[], step: number, count: number, center: Point): number[] {
  return Array.from({ length: count }, (_, index) => {
    const radius = radii[index % radii.length]!
    const { x, y } = center.plus(directionFromAngle(step * index).times(radius))
    return [x, y]
  }).flat()
}

function featuresOf(vertices: readonly Point[], rounding: CornerRounding): Feature[] {
  const count = vertices.length
  const vertexAt = (index: number) => vertices[(index + count) % count]!
  const corners = vertices.map(
    (vertex, index) =>
      new RoundedCorner(vertexAt(index - 1), vertex, vertexAt(index + 1), rounding),
  )

  /** For each side, the share of the rounding and of the smoothing of its two corners that it has room for. */
  const shares = corners.map((corner, index) => {
    const next = corners[(index + 1) % count]!
    const length = vertexAt(index + 1)
      .minus(vertexAt(index))
      .getDistance()
    const roundCut = corner.expectedRoundCut + next.expectedRoundCut
    const cut = corner.expectedCut + next.expectedCut
    if (roundCut > length) return { round: length / roundCut, smooth: 0 }
    if (cut > length) return { round: 1, smooth: (length - roundCut) / (cut - roundCut) }
    return { round: 1, smooth: 1 }
  })

  const outlines = corners.map((corner, index) => {
    const { expectedRoundCut, expectedCut } = corner
    const allowedOn = (side: number) => {
      const { round, smooth } = shares[(side + count) % count]!
      return expectedRoundCut * round + (expectedCut - expectedRoundCut) * smooth
    }
    return corner.getCubics(allowedOn(index - 1), allowedOn(index))
  })

  return outlines.flatMap((cubics, index): Feature[] => {
    const incoming = vertexAt(index).minus(vertexAt(index - 1))
    const outgoing = vertexAt(index + 1).minus(vertexAt(index))
    const convex = incoming.x * outgoing.y - incoming.y * outgoing.x > 0
    const edge = Cubic.straightLine(
      cubics.at(-1)!.anchor1,
      outlines[(index + 1) % count]![0]!.anchor0,
    )
    return [
      { kind: 'corner', convex, cubics },
      { kind: 'edge', cubics: [edge] },
    ]
  })
}

/** Joins the features' curves, closing the gap that every curve without length would leave. */
function chainOf(features: readonly Feature[], center: Point): Cubic[] {
  const outline = features.map(({ cubics }) => cubics)
  const [first] = outline
  if (first?.length === 3) {
    const [before, arc, after] = first as [Cubic, Cubic, Cubic]
    const [closing, opening] = arc.split(0.5)
    outline[0] = [opening, after]
    outline.push([before, closing])
  }

  const chain: Cubic[] = []
  for (const cubic of outline.flat()) {
    if (!cubic.zeroLength()) chain.push(cubic)
    else if (chain.length > 0) chain.push(chain.pop()!.endingAt(cubic.anchor1))
  }
  const last = chain.pop()
  if (!last) return [Cubic.straightLine(center, center)]
  return [...chain, last.endingAt((chain[0] ?? last).anchor0)]
}
