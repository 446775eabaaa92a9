/**
 * Runs a task after 700 ms without user input, so that it can't move a row away from a finger that is about to tap it,
 * nor while a row has the keyboard focus. Returns a function that cancels it.
 */
export function whenInputIdle(task: () => void): () => void {
  const listening = new AbortController()
  let timer: ReturnType<typeof setTimeout>
  const stop = () => {
    clearTimeout(timer)
    listening.abort()
  }
  const end = () => {
    if (document.querySelector(':active, .line-section :focus-visible')) return wait()
    stop()
    task()
  }
  const wait = () => {
    clearTimeout(timer)
    timer = setTimeout(end, 700)
  }
  const options = { capture: true, passive: true, signal: listening.signal }
  for (const sign of ['pointermove', 'pointerdown', 'scroll', 'keydown']) {
    addEventListener(sign, wait, options)
  }
  wait()
  return stop
}
