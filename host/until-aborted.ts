import { once } from 'node:events'

/** Waits until the signal is aborted, and throws its reason. For calls that run until their caller cancels them. */
export async function untilAborted(signal: AbortSignal): Promise<never> {
  if (!signal.aborted) await once(signal, 'abort')
  throw signal.reason
}
