import type { Edges, Size } from '../common/geometry.ts'
import { clamp } from '../motion/clamp.ts'

/** Over the anchor with their right or their left edges together, or below a point. */
export type PopupPlacement = 'overAnchorEnd' | 'overAnchorStart' | 'belowPoint'

export interface PopupPlace {
  readonly placement: PopupPlacement
  readonly anchor: Edges
  /** The part of the screen that neither the system nor a keyboard covers. */
  readonly area: Edges
  /** What a popup below a point keeps clear of. */
  readonly avoid?: Edges
}

/** What a popup leaves free on each side of the area. */
const popupMargin = 16

/** Where the top right corner of a popup goes. One that has changed its size keeps the corner it had, if it can. */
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
  // To cover a button of the bar, it may come up to the very edge.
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
