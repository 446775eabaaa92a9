/** Runs the callback once the next frame is drawn; a page that draws none runs it at once, on a turn of its own. */
export function runAfterFrame(callback: () => void): void {
  if (globalThis.document?.visibilityState === 'visible') {
    requestAnimationFrame(() => setTimeout(callback))
  } else {
    setTimeout(callback)
  }
}
