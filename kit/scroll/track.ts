/** The track of a scroller's thumb, in pixels from the scroller's top, without what bars cover at its ends. */
export function trackOf(scroller: Element) {
  // The offset rises from 0 to `room` as `scrollTop` goes from 0 to `hidden`.
  const { scrollTop, scrollHeight, clientHeight } = scroller
  const { scrollPaddingTop, scrollPaddingBottom } = getComputedStyle(scroller)
  const start = Number.parseFloat(scrollPaddingTop) || 0
  const height = clientHeight - start - (Number.parseFloat(scrollPaddingBottom) || 0)
  // At least 48 pixels, so that it can still be grabbed on long content: with 600 visible of 6000
  // it is 60, with 600 of 12000 it is 48 rather than 30.
  const length = Math.max(48, (height * clientHeight) / scrollHeight)
  const room = height - length
  const hidden = scrollHeight - clientHeight
  return { start, length, room, hidden, offset: (room * scrollTop) / hidden }
}

export function isOverTrack(scroller: Element, { clientX, clientY }: PointerEvent): boolean {
  const { left, right, top } = scroller.getBoundingClientRect()
  // The strip lies at the end of the line, which is the left edge in right-to-left text.
  const fromEdge = scroller.matches(':dir(rtl)') ? clientX - left : right - clientX
  if (fromEdge < 0 || fromEdge > 14) return false
  const { start, length, room } = trackOf(scroller)
  return clientY >= top + start && clientY <= top + start + room + length
}

export function placeThumb(thumb: HTMLElement, scroller: Element): void {
  const { start, length, room, offset } = trackOf(scroller)
  const { left, right, top } = scroller.getBoundingClientRect()
  const { direction } = getComputedStyle(scroller)
  const x = direction === 'rtl' ? `${left}px` : `calc(${right}px - 100%)`
  thumb.dir = direction
  thumb.style.height = `${length}px`
  thumb.style.translate = `${x} ${top + start + offset}px`
  // Both are zero or negative: seen from the thumb's own top and bottom they reach the ends of the
  // track.
  thumb.style.setProperty('--track', `${-offset}px ${offset - room}px`)
}
