/** The scroll container of a list, even if the list is still too short to scroll. */
export function scrollerOf(list: Element): Element {
  let element = list.parentElement
  while (element && !/auto|scroll/.test(getComputedStyle(element).overflowY)) {
    element = element.parentElement
  }
  return element ?? document.documentElement
}

/** The part of a list that is in view, in pixels from where the list begins. */
export function viewOf(list: Element, scroller: Element): { top: number; bottom: number } {
  const top = (Math.max(0, topOf(scroller)) - topOf(list)) / scaleOf(list)
  return { top, bottom: top + scroller.clientHeight }
}

/** Scrolls to an item, a little above the middle of the view. */
export function showItem(index: number, list: Element, scroller: Element): void {
  const item = list.querySelector(`:scope > [data-index="${index}"]`)
  if (!item) return
  const { top, bottom } = viewOf(list, scroller)
  scroller.scrollTop += offsetIn(list, item) - top - 0.4 * (bottom - top - item.clientHeight)
}

/** The first item that ends below an offset from where the list begins. */
export function itemAt(list: Element, offset: number): Element | undefined {
  const edge = topOf(list) + offset * scaleOf(list)
  return [...list.querySelectorAll(':scope > [data-index]')].find(
    (item) => item.getBoundingClientRect().bottom > edge,
  )
}

export function offsetIn(list: Element, item: Element): number {
  return (topOf(item) - topOf(list)) / scaleOf(list)
}

/** A low sheet, and a page that grows or steps back, are drawn smaller than they are laid out. */
export function scaleOf(list: Element): number {
  const scale = list.getBoundingClientRect().width / Number.parseFloat(getComputedStyle(list).width)
  // Smaller differences are rounding errors.
  return scale > 0 && Math.abs(scale - 1) > 0.001 ? scale : 1
}

function topOf(element: Element): number {
  return element.getBoundingClientRect().top
}
