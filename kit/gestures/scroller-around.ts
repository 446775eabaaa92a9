/** The nearest ancestor within `limit` that scrolls along the axis. */
export function scrollerAround(
  element: Element,
  axis: 'x' | 'y',
  limit: Element,
): Element | undefined {
  // Begins with the element itself, which may be the result.
  for (let around: Element | null = element; around; around = around.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(around)
    const [overflow, room] =
      axis === 'x'
        ? [overflowX, around.scrollWidth - around.clientWidth]
        : [overflowY, around.scrollHeight - around.clientHeight]
    // A container whose content fits is passed over, so an outer one can scroll.
    if (room > 0 && (overflow === 'auto' || overflow === 'scroll')) return around
    // Comes after the test above, so `limit` itself can be returned.
    if (around === limit) return undefined
  }
}
