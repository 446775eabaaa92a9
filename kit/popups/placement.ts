import type { Edges, Size } from '../common/geometry.ts'
import { clamp } from '../motion/clamp.ts'

/** Over the anchor, aligned with its right or left edge, or below a point. */
export type PopupPlacement = 'overAnchorEnd' | 'overAnchorStart' | 'belowPoint'

export interface PopupPlace {
  readonly placement: PopupPlacement
  readonly anchor: Edges
  /** The part of the screen that neither the system nor a keyboard covers. */
  readonly area: Edges
  /** What a popup below a point keeps clear of. */
  readonly avoid?: Edges
}

/** The margin in pixels between a popup and each side of the area. */
const popupMargin = 16

/** The position of a popup's top right corner. After a change of size it stays at `pinned`, if there is room. */
export function placePopup(
  place: PopupPlace,
  { width, height }: Size,
  pinned?: { right: number; top: number },
): { right: number; top: number } {
  const { placement, anchor, area } = place
  const highest = area.top + popupMargin
  const lowest = area.bottom - popupMargin - height
  const isBelow = placement === 'belowPoint'
  const { right, top } = pinned ?? {
    right: placement === 'overAnchorEnd' ? anchor.right : anchor.left + width,
    top: isBelow ? topBelowPoint(place, height, highest, lowest) : anchor.top - 8,
  }
  // A popup over a button of the app bar may touch the top of the area.
  const leastTop = isBelow ? highest : area.top
  const leastRight = area.left + popupMargin + width
  return {
    right: clamp(right, leastRight, Math.max(leastRight, area.right - popupMargin)),
    top: Math.max(leastTop, Math.min(top, Math.max(highest, lowest))),
  }
}

function topBelowPoint(place: PopupPlace, height: number, highest: number, lowest: number): number {
  const { anchor, avoid } = place
  if (avoid && avoid.top - 8 - height >= highest) return avoid.top - 8 - height
  if (avoid && avoid.bottom + 8 <= lowest) return avoid.bottom + 8
  const fitsOnlyAbove = anchor.bottom > lowest && anchor.top - height >= highest
  return fitsOnlyAbove ? anchor.top - height : anchor.bottom
}
