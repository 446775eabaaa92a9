/**
 * Calls the listener at an interval, until the returned function is called. The timer runs in a worker: while a page is
 * hidden, the browser lets its own timers run once a minute only.
 */
export function onBeat(milliseconds: number, listener: () => void): () => void {
  if (typeof Worker === 'undefined') {
    const clock = setInterval(listener, milliseconds)
    return () => clearInterval(clock)
  }
  const worker = new Worker(new URL('./beat.worker.ts', import.meta.url), { type: 'module' })
  worker.addEventListener('message', listener)
  worker.postMessage(milliseconds)
  return () => worker.terminate()
}
