import { itemAt, offsetIn, viewOf } from './list-view.ts'

/** Keeps the scroll position when a new width changes the items' heights: at the end or the first whole item. */
export class WidthAnchor {
  #width = 0
  /** The pixels from the list's end to the view's end, or from the view's top to an item. */
  #seen: { item?: Element; distance: number } | undefined

  /** Stores the scroll position. If the width has changed, restores the last one first and returns true. */
  keep(list: HTMLElement, scroller: Element): boolean {
    const width = list.offsetWidth
    // A hidden list has no width.
    if (width === 0) return false
    const isResized = width !== this.#width && this.#width > 0
    this.#width = width
    if (isResized && this.#seen) {
      const { item, distance } = this.#seen
      const { top, bottom } = viewOf(list, scroller)
      if (!item) scroller.scrollTop += list.offsetHeight + distance - bottom
      else if (item.isConnected) scroller.scrollTop += offsetIn(list, item) - top - distance
    }
    this.#seen = placeIn(list, scroller)
    return isResized
  }
}

function placeIn(list: HTMLElement, scroller: Element) {
  const { top, bottom } = viewOf(list, scroller)
  const { offsetHeight } = list
  // At the beginning of the list, or outside of it, there is no position to keep.
  if (top < 1 || top > offsetHeight) return undefined
  if (bottom > offsetHeight - 1) return { distance: bottom - offsetHeight }
  const first = itemAt(list, top)
  const isCut = first && offsetIn(list, first) <= top - 1
  const item = isCut ? first.nextElementSibling : first
  return item ? { item, distance: offsetIn(list, item) - top } : undefined
}
