import { itemAt, offsetIn, viewOf } from './list-view.ts'

/** Keeps a person's place when another width gives the items other heights: the end if it shows, else the first whole item. */
export class WidthAnchor {
  #width = 0
  /** How far the end of the list lies above that of the view, or an item below its top. */
  #seen: { item?: Element; distance: number } | undefined

  /** Notes the place. If the width has changed it puts the last place back first, and returns true. */
  keep(list: HTMLElement, scroller: Element): boolean {
    const width = list.offsetWidth
    // Hidden, it has none.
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
  // Who sees its beginning, or nothing of it, has no place in it.
  if (top < 1 || top > offsetHeight) return undefined
  if (bottom > offsetHeight - 1) return { distance: bottom - offsetHeight }
  const first = itemAt(list, top)
  const isCut = first && offsetIn(list, first) <= top - 1
  const item = isCut ? first.nextElementSibling : first
  return item ? { item, distance: offsetIn(list, item) - top } : undefined
}
