/*
 * Turns whatever a service throws into a `DeviceError`, so that callers handle one type.
 */
import { DeviceError } from '../device/device-error.ts'

/** Wraps a service, a plain object of functions, so that these throw nothing but a `DeviceError`. */
export function withDeviceErrors<Service extends object>(service: Service): Service {
  // Methods are called without their object, so they can't use `this`.
  const guarded = Object.entries(service).map(([name, method]) => [
    name,
    async (...args: unknown[]) => {
      try {
        // Without `await`, a rejection would pass by the `catch`.
        return await method(...args)
      } catch (error) {
        throw toDeviceError(error)
      }
    },
  ])
  return Object.fromEntries(guarded)
}

export function toDeviceError(error: unknown): DeviceError {
  if (error instanceof DeviceError) return error
  const { name, message, code, syscall } = error as NodeJS.ErrnoException
  if (name === 'AbortError' || name === 'TimeoutError') {
    return new DeviceError('cancelled', 'Cancelled', { cause: error })
  }
  // Node names the system call in such errors: a failed open becomes "file-system" and keeps its
  // code, such as ENOENT.
  const kind = syscall === undefined ? 'other' : 'file-system'
  return new DeviceError(kind, message, { code, cause: error })
}

export function isMissing(error: unknown): boolean {
  const { code } = error as NodeJS.ErrnoException
  // ENOTDIR means that a parent in the path is a file.
  return code === 'ENOENT' || code === 'ENOTDIR'
}
