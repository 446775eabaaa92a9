import { followSizes } from '../common/follow-sizes.ts'
import { stopAll } from '../common/stop-all.ts'
import { isCovered } from '../gestures/on-drag.ts'

/** Whether a scroller is uncovered and doesn't move, so that the scrollbar can be placed on it. */
export function isInPlace(scroller: Element): boolean {
  if (isCovered(scroller) || scroller.closest(unsettled)) return false
  return !document.getAnimations().some(({ playState, effect }) => {
    return playState === 'running' && (effect as KeyframeEffect).target?.contains(scroller)
  })
}

/** What may hold a scroller that isn't in its place: a page below another, one in transition, or a half-open sheet. */
const unsettled =
  '.route:has(+ .route), :is(.card-page, .container-frame):not(.at-rest), .snap-sheet:not(.open)'

/** Calls back when a scroller moves, is covered or goes, until the function it returns is called. */
export function onDisplaced(scroller: Element, listener: () => void): () => void {
  const placeNow = () => {
    const { x, y, width, height } = scroller.getBoundingClientRect()
    return [x, y, width, height].join()
  }
  const place = placeNow()
  const look = () => {
    if (placeNow() !== place || !isInPlace(scroller)) listener()
  }
  const changes = new MutationObserver(look)
  for (let around = scroller.parentElement; around; around = around.parentElement) {
    changes.observe(around, { attributeFilter: ['inert', 'class', 'style'] })
  }
  return stopAll(followSizes([scroller], look), () => changes.disconnect())
}
