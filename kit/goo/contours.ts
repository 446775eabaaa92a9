// Path data. All contours run clockwise, so that one after the other they fill their union.
import type { Edges } from '../common/geometry.ts'
import type { Point } from '../shapes/point.ts'
import { smoothRectangle } from '../shapes/smooth-rectangle.ts'
import { pillRadius } from './field.ts'

export function blobContour(box: Edges, radius = pillRadius(box)): string {
  if (pillRadius(box) <= 0) return ''
  return smoothRectangle(box.left, box.top, box.right, box.bottom, radius)
}

export function polygonContour(corners: readonly Point[]): string {
  return `M${corners.map(({ x, y }) => `${x.toFixed(2)} ${y.toFixed(2)}`).join('L')}Z`
}
