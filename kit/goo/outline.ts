import type { Edges } from '../common/geometry.ts'
import { Point } from '../shapes/point.ts'
import { blobContour, polygonContour } from './contours.ts'
import { findEdge, meltedField, pillRadius, roundedField } from './field.ts'

/**
 * Pills in rows as one liquid shape, in SVG path data. `strengths` has a number for each two that follow each other:
 * they swell towards each other across a smaller gap than that, and join across half of it.
 */
export function gooOutline(pills: readonly Edges[], strengths: readonly number[]): string {
  const necks = pills.slice(1).map((pill, index) => neck(pills[index]!, pill, strengths[index]!))
  return [...pills.map((pill) => blobContour(pill)), ...necks].join('')
}

const steps = 16

/** The bridge between two pills, sampled along the line between the centres of their facing ends. */
function neck(left: Edges, right: Edges, strength: number): string {
  const start = left.right - pillRadius(left)
  const end = right.left + pillRadius(right)
  if (strength <= 0 || start >= end || right.left - left.right >= strength) return ''

  const [toLeft, toRight] = [roundedField(left), roundedField(right)]
  const field = meltedField(toLeft, toRight, strength)
  const [startY, endY] = [(left.top + left.bottom) / 2, (right.top + right.bottom) / 2]
  const axisAt = (x: number) => startY + ((endY - startY) * (x - start)) / (end - start)
  const onAxis = (x: number) => field(x, axisAt(x))
  const farthest = Math.max(left.bottom - left.top, right.bottom - right.top) / 2 + strength
  const edgeAt = (x: number, side: number) => {
    const y = findEdge(axisAt(x), axisAt(x) + side * farthest, steps, (y) => field(x, y))
    return new Point(x, y)
  }
  const tip = (inside: number, outside: number) => {
    const x = findEdge(inside, outside, steps, onAxis)
    return new Point(x, axisAt(x))
  }
  const bulges = ({ x, y }: Point) => Math.abs(toLeft(x, y) - toRight(x, y)) < strength

  let path = ''
  let upper: Point[] = []
  let lower: Point[] = []
  const close = () => {
    if (upper.length > 0) path += polygonContour([...upper, ...lower.reverse()])
    upper = []
    lower = []
  }
  const samples = Math.max(2, Math.ceil((end - start) * 2))
  const stride = (end - start) / samples
  for (let sample = 0; sample <= samples; sample++) {
    const x = start + sample * stride
    const edges = onAxis(x) < 0 ? ([edgeAt(x, -1), edgeAt(x, 1)] as const) : null
    if (edges?.some(bulges)) {
      if (sample > 0 && onAxis(x - stride) >= 0) upper.push(tip(x, x - stride))
      upper.push(edges[0])
      lower.push(edges[1])
    } else {
      if (!edges && upper.length > 0) upper.push(tip(x - stride, x))
      close()
    }
  }
  close()
  return path
}
