import { logFailure } from '../../common/log/log.ts'

/** A single poll. It can end the polling with `stop`. */
export type Poll = (stop: () => void) => void | Promise<void>

/** Polls at once, and again one second after each poll has ended, even with a failure. Returns a function to stop. */
export function startPolling(name: string, poll: Poll): () => void {
  let isOn = true
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => {
    isOn = false
    clearTimeout(timer)
  }
  const run = async () => {
    try {
      await poll(stop)
    } catch (error) {
      logFailure(`${name} poll error`, error)
    }
    if (isOn) timer = setTimeout(() => void run(), 1000)
  }
  void run()
  return stop
}
