import { once } from 'node:events'

/** The end of a call that runs for as long as its caller wants: it fails as cancelled, also when that has happened already. */
export async function untilAborted(signal: AbortSignal): Promise<never> {
  if (!signal.aborted) await once(signal, 'abort')
  throw signal.reason
}
