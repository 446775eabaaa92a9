import { Point, rotated } from './point.ts'
import { RoundedPolygon } from './rounded-polygon.ts'

/** The shapes the kit is fond of, in the unit square. */
export const MaterialShapes = {
  circle: RoundedPolygon.circle(10, 0.5, new Point(0.5, 0.5)),
  cookie9Sided: cookie(9),
  cookie12Sided: cookie(12),
  roundedSquare: RoundedPolygon.rectangle(
    0.9,
    0.9,
    { radius: 0.28, smoothing: 1 },
    new Point(0.5, 0.5),
  ),
}

function cookie(sides: number): RoundedPolygon {
  return RoundedPolygon.star(sides, 1, 0.8, { radius: 0.5, smoothing: 0 })
    .transformed(rotated(-Math.PI / 2))
    .normalized()
}
