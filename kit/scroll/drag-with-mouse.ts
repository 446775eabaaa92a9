import { isCovered, onDrag } from '../gestures/on-drag.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'
import { fling } from './fling.ts'

/** Lets a mouse drag and throw whatever scrolls within an element, until the function it returns is called. */
export function dragWithMouse(root: HTMLElement): () => void {
  let scroller: Element | undefined
  let axis: 'x' | 'y' = 'y'
  /** The fraction of a pixel that is still to be scrolled. */
  let rest = 0
  return onDrag(root, {
    isForMouseOnly: true,
    accepts({ x, y }, { target }) {
      const pressed = target as Element
      axis = Math.abs(x) > Math.abs(y) ? 'x' : 'y'
      scroller = scrollerAround(pressed, axis, root)
      return scroller !== undefined && !isCovered(pressed) && !forbidsScrolling(pressed, scroller)
    },
    onMove(way) {
      rest -= way[axis]
      const step = Math.round(rest)
      rest -= step
      scroller![axis === 'x' ? 'scrollLeft' : 'scrollTop'] += step
    },
    onEnd: (velocity) => fling(scroller!, axis, -velocity[axis]),
  })
}

/** Whether `touch-action: none` forbids scrolling here, for a mouse as for a finger. */
function forbidsScrolling(element: Element, scroller: Element): boolean {
  if (getComputedStyle(element).touchAction === 'none') return true
  return element !== scroller && forbidsScrolling(element.parentElement!, scroller)
}
