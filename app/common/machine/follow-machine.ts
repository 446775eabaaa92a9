import { DeviceError } from '../../../device/device-error.ts'
import { logFailure } from '../log/log.ts'

/** Makes a call of the machine that tells events while it runs, and ends it when the returned function is called. */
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
