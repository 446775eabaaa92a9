import { Point, rotated } from './point.ts'
import { RoundedPolygon } from './rounded-polygon.ts'

const middle = new Point(0.5, 0.5)

/** Predefined shapes in the unit square. They are computed on use, since the app's start needs none. */
export const MaterialShapes = {
  get circle() {
    return RoundedPolygon.circle(10, 0.5, middle)
  },
  get cookie9Sided() {
    return cookie(9)
  },
  get cookie12Sided() {
    return cookie(12)
  },
  get roundedSquare() {
    return RoundedPolygon.rectangle(0.9, 0.9, { radius: 0.28, smoothing: 1 }, middle)
  },
}

function cookie(sides: number): RoundedPolygon {
  return RoundedPolygon.star(sides, 1, 0.8, { radius: 0.5, smoothing: 0 })
    .transformed(rotated(-Math.PI / 2))
    .normalized()
}
