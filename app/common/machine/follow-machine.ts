import { DeviceError } from '../../../device/device-error.ts'
import { logFailure } from '../log/log.ts'

/** Runs a device call that reports events until it is aborted, which the returned function does. */
export function followMachine(
  what: string,
  call: (signal: AbortSignal) => Promise<void>,
): () => void {
  const end = new AbortController()
  call(end.signal).catch((error: unknown) => {
    if (error instanceof DeviceError && error.kind === 'cancelled') return
    logFailure(`Nothing more is heard of ${what}`, error)
  })
  return () => end.abort()
}
