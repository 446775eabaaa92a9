import type { Edges } from '../common/geometry.ts'

/** A signed distance field: how many pixels a point lies outside a shape, below 0 inside. */
export type Field = (x: number, y: number) => number

/** The field of a rectangle with round corners; of a pill, without a radius. */
export function roundedField(box: Edges, radius = Infinity): Field {
  const corner = Math.min(radius, pillRadius(box))
  const centerX = (box.left + box.right) / 2
  const centerY = (box.top + box.bottom) / 2
  const straightX = box.right - centerX - corner
  const straightY = box.bottom - centerY - corner
  return (x, y) => {
    const beyondX = Math.abs(x - centerX) - straightX
    const beyondY = Math.abs(y - centerY) - straightY
    const isAtCorner = beyondX > 0 && beyondY > 0
    const distance = isAtCorner
      ? Math.sqrt(beyondX * beyondX + beyondY * beyondY)
      : Math.max(beyondX, beyondY)
    return distance - corner
  }
}

export function pillRadius({ left, top, right, bottom }: Edges): number {
  return Math.min(right - left, bottom - top) / 2
}

/** Joins two shapes like drops where they are nearer to each other than `reach` (a smooth minimum). */
export function meltedField(first: Field, second: Field, reach: number): Field {
  return (x, y) => {
    const a = first(x, y)
    const b = second(x, y)
    if (Math.abs(a - b) >= reach) return Math.min(a, b)
    const share = 0.5 + (0.5 * (b - a)) / reach
    return b + (a - b) * share - reach * share * (1 - share)
  }
}

/** Finds the edge between a position inside a shape and one outside by bisection. Returns the last one inside. */
export function findEdge(
  inside: number,
  outside: number,
  steps: number,
  distanceAt: (place: number) => number,
): number {
  for (let step = 0; step < steps; step++) {
    const middle = (inside + outside) / 2
    if (distanceAt(middle) < 0) inside = middle
    else outside = middle
  }
  return inside
}
