/** What scrolls around a list, now or when it gets longer. */
export function scrollerOf(list: Element): Element {
  let element = list.parentElement
  while (element && !/auto|scroll/.test(getComputedStyle(element).overflowY)) {
    element = element.parentElement
  }
  return element ?? document.documentElement
}

/** The part of a list that is in view, in pixels from where the list begins. */
export function viewOf(list: Element, scroller: Element): { top: number; bottom: number } {
  const top = Math.max(0, topOf(scroller)) - topOf(list)
  return { top, bottom: top + scroller.clientHeight }
}

/** Scrolls to an item, a little above the middle of the view. */
export function showItem(index: number, list: Element, scroller: Element): void {
  const item = list.querySelector(`:scope > [data-index="${index}"]`)
  if (!item) return
  const { top, bottom } = viewOf(list, scroller)
  const { height } = item.getBoundingClientRect()
  scroller.scrollTop += topOf(item) - topOf(list) - top - 0.4 * (bottom - top - height)
}

export function topOf(element: Element): number {
  return element.getBoundingClientRect().top
}
