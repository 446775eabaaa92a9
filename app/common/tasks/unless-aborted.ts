import { DeviceError } from '../../../device/device-error.ts'

/** Waits for the promise, but throws a "cancelled" `DeviceError` if the signal is aborted first. */
export async function unlessAborted<T>(signal: AbortSignal, promise: Promise<T>): Promise<T> {
  const aborted = Promise.withResolvers<never>()
  const abort = () => aborted.reject(new DeviceError('cancelled', 'Cancelled'))
  signal.addEventListener('abort', abort)
  if (signal.aborted) abort()
  try {
    return await Promise.race([aborted.promise, promise])
  } finally {
    signal.removeEventListener('abort', abort)
  }
}
