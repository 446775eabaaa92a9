import type { Box, Edges } from '../../common/geometry.ts'
import { clamp } from '../../motion/clamp.ts'

export interface EditMenuGeometry {
  /** How many cells the bar has room for. */
  readonly cells: number
  readonly isBelow: boolean
  readonly bar: Box
  /** The card that the bar unfolds into, where it has no room for all cells. */
  readonly card: Box
}

const barHeight = 44

/** Lays a menu with cells of these widths beside a selection, on the side toward the middle if it fits there. */
export function editMenuGeometry(
  widths: readonly number[],
  selection: Edges,
  area: Edges,
): EditMenuGeometry {
  const available = Math.max(0, area.right - area.left)
  const widthOf = (cells: number) => widths.slice(0, cells).reduce((sum, width) => sum + width, 8)
  const withMore = (cells: number) => widthOf(cells) + 36
  const fitting = widths.findLastIndex((_, index) => withMore(index + 1) <= available) + 1
  const cells = widthOf(widths.length) <= available ? widths.length : Math.max(1, fitting)
  const barWidth = cells === widths.length ? widthOf(cells) : Math.min(available, withMore(cells))

  const [above, below] = [selection.top - 15 - barHeight, selection.bottom + 15]
  const [fitsAbove, fitsBelow] = [above >= area.top, below + barHeight <= area.bottom]
  const isHigh = selection.top + selection.bottom < area.top + area.bottom
  const isBelow = isHigh ? fitsBelow || !fitsAbove : fitsBelow && !fitsAbove

  const boxAt = (top: number, width: number, height: number): Box => {
    const left = (selection.left + selection.right - width) / 2
    return {
      left: clamp(left, area.left, Math.max(area.left, area.right - width)),
      top: clamp(top, area.top, Math.max(area.top, area.bottom - height)),
      width,
      height,
    }
  }
  const bar = boxAt(isBelow ? below : above, barWidth, barHeight)
  const cardHeight = Math.min(42 * widths.length + 16, area.bottom - area.top)
  return { cells, isBelow, bar, card: boxAt(bar.top, Math.min(250, available), cardHeight) }
}
