interface PressFollower {
  onMove?(move: PointerEvent): void
  /** The event is undefined when the browser has cancelled the pointer, for instance to scroll. */
  onEnd(lift: PointerEvent | undefined): void
}

/** Whether the event is of the first finger or a mouse's main button. */
export function isPrimaryPress({ isPrimary, button }: PointerEvent): boolean {
  return isPrimary && button === 0
}

/**
 * Follows a pressed pointer until it is lifted or cancelled, or the function it returns is called. It listens on the
 * window, so that the pressed element may move, be covered or be removed.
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
