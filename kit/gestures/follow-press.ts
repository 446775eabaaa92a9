interface PressFollower {
  onMove?(move: PointerEvent): void
  /** Without an event when the browser took the pointer for itself. */
  onEnd(lift: PointerEvent | undefined): void
}

/** Whether it is the first finger or the main button of a mouse. */
export function isPrimaryPress({ isPrimary, button }: PointerEvent): boolean {
  return isPrimary && button === 0
}

/**
 * Follows a pointer that is down to its end, or until the function it returns is called. The window tells of it, so that
 * what was pressed may move, be covered or go.
 */
export function followPress(down: PointerEvent, follower: PressFollower): () => void {
  const following = new AbortController()
  const take = (event: PointerEvent) => {
    if (event.pointerId !== down.pointerId) return
    if (event.type === 'pointermove') return follower.onMove?.(event)
    following.abort()
    follower.onEnd(event.type === 'pointerup' ? event : undefined)
  }
  for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const) {
    addEventListener(type, take, { signal: following.signal, capture: true })
  }
  return () => following.abort()
}
