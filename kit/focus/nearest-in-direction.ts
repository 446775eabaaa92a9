import type { Edges } from '../common/geometry.ts'

export type Direction = 'up' | 'right' | 'down' | 'left'

/**
 * Returns the candidate that an arrow key leads to: the nearest one straight ahead, or else, to the sides, the one with
 * the smallest vertical offset, and up and down the one with the shortest way round the corner.
 */
export function nearestInDirection<Candidate extends Edges>(
  from: Edges,
  candidates: readonly Candidate[],
  direction: Direction,
): Candidate | undefined {
  const start = turned(from, direction)
  const ahead = candidates
    .map((candidate) => ({ candidate, ...distances(start, turned(candidate, direction)) }))
    .filter(({ isAhead }) => isAhead)
  const straight = ahead.filter(({ isStraight }) => isStraight)
  const isVertical = direction === 'up' || direction === 'down'
  const [next] =
    straight.length > 0
      ? straight.sort((a, b) => a.along - b.along || a.aside - b.aside)
      : ahead.sort((a, b) => (isVertical ? a.way - b.way : a.aside - b.aside) || a.along - b.along)
  return next?.candidate
}

/** Turns edges as if the arrow pointed down. */
function turned({ left, top, right, bottom }: Edges, direction: Direction): Edges {
  if (direction === 'down') return { left, top, right, bottom }
  if (direction === 'up') return { left, top: -bottom, right, bottom: -top }
  const across = { left: top, right: bottom }
  if (direction === 'right') return { ...across, top: left, bottom: right }
  return { ...across, top: -right, bottom: -left }
}

function distances(from: Edges, to: Edges) {
  const middle = ({ left, right }: Edges) => (left + right) / 2
  const along = Math.max(to.top - from.bottom, 0)
  return {
    isAhead: (to.top + to.bottom) / 2 >= from.bottom,
    isStraight: to.right > from.left && to.left < from.right,
    along,
    way: along + Math.max(to.left - from.right, from.left - to.right),
    aside: Math.abs(middle(to) - middle(from)),
  }
}
