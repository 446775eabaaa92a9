/** Runs the callback after the next animation frame. A hidden page, which draws none, runs it in the next task. */
export function runAfterFrame(callback: () => void): void {
  if (globalThis.document?.visibilityState === 'visible') {
    requestAnimationFrame(() => setTimeout(callback))
  } else {
    setTimeout(callback)
  }
}
