import { setImmediate } from 'node:timers/promises'

/**
 * For many small reads, which are several times faster without waiting for each: awaited between them, the function lets
 * the rest of the process go on every few milliseconds.
 */
export function pauses(): () => Promise<void> {
  let since = performance.now()
  return async () => {
    if (performance.now() - since < 3) return
    await setImmediate()
    since = performance.now()
  }
}
