import { focusArea } from '../focus/focus-area.ts'
import { scrollerAround } from '../gestures/scroller-around.ts'

/**
 * Lets keys scroll what is in the middle of a panel that has the focus, until the function it returns is called. A browser
 * scrolls only what contains the focus, so the scroller is focused before the browser handles the key.
 */
export function scrollWithKeys(panel: HTMLElement): () => void {
  const press = ({ key, target }: KeyboardEvent) => {
    if (target !== panel || !scrollingKeys.test(key)) return
    const { x, y, width, height } = panel.getBoundingClientRect()
    const middle = document.elementsFromPoint(x + width / 2, y + height / 2)
    const content = middle.find((element) => panel.contains(element))
    const scroller = content && scrollerAround(content, 'y', panel)
    if (scroller instanceof HTMLElement) focusArea(scroller)
  }
  panel.addEventListener('keydown', press)
  return () => panel.removeEventListener('keydown', press)
}

const scrollingKeys = /^(PageUp|PageDown|ArrowUp|ArrowDown|Home|End| )$/
