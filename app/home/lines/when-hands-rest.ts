/**
 * Runs a task once nobody has touched anything for a moment, so that it moves nothing away from a finger that is on its
 * way there, nor from the keyboard while that is on a line. The function it returns calls that off.
 */
export function whenHandsRest(task: () => void): () => void {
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
