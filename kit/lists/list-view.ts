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

export function topOf(element: Element): number {
  return element.getBoundingClientRect().top
}
