import { DeviceError } from '../../device/device-error.ts'
import type { HttpFailure } from '../../device/http.ts'

export function httpFailure(code: HttpFailure, cause?: unknown, details?: object): DeviceError {
  if (cause instanceof DeviceError) return cause
  const { message, code: reason } = (cause ?? {}) as NodeJS.ErrnoException
  return new DeviceError('http', message || reason || code, { code, details, cause })
}
