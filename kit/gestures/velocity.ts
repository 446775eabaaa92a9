import type { Offset } from '../common/geometry.ts'

export const still: Offset = { x: 0, y: 0 }

export function offsetBetween(from: PointerEvent, to: PointerEvent): Offset {
  return { x: to.clientX - from.clientX, y: to.clientY - from.clientY }
}

/** Adds a move to a pointer's latest ones, from which its velocity is calculated, and drops those that are too old. */
export function withMove(moves: readonly PointerEvent[], move: PointerEvent): PointerEvent[] {
  const recent = moves.filter((past) => isRecent(past, move))
  return [...(recent.length > 0 ? recent : moves.slice(-1)), move]
}

export function speedAt(release: PointerEvent, moves: readonly PointerEvent[]): Offset {
  const [first, last] = [moves[0]!, moves.at(-1)!]
  const seconds = (last.timeStamp - first.timeStamp) / 1000
  if (seconds === 0 || !isRecent(last, release)) return still
  const { x, y } = offsetBetween(first, last)
  return { x: x / seconds, y: y / seconds }
}

function isRecent(past: PointerEvent, now: PointerEvent): boolean {
  return now.timeStamp - past.timeStamp < 100
}
