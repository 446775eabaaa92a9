import { logFailure } from '../../common/log/log.ts'

/** One round of asking. It may end the asking itself. */
export type Poll = (stop: () => void) => void | Promise<void>

/** Asks at once, and again a second after each round has ended, well or not, until the function it returns is called. */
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
