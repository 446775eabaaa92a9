import { setImmediate } from 'node:timers/promises'

/**
 * Returns a function to await between many small synchronous reads, which are several times faster than asynchronous
 * ones: it yields to the event loop every few milliseconds.
 */
export function pauses(): () => Promise<void> {
  let since = performance.now()
  return async () => {
    if (performance.now() - since < 3) return
    await setImmediate()
    since = performance.now()
  }
}
