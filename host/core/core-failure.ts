import type { CoreErrorCode } from '../../device/core-protocol.ts'

/** The error with which the core answers a call. */
export class CoreFailure extends Error {
  override readonly name = 'CoreFailure'
  readonly code: CoreErrorCode
  readonly details: unknown

  constructor(code: CoreErrorCode, message: string, details?: unknown) {
    super(message)
    this.code = code
    this.details = details
  }
}

/** The error for a configuration that can't be used. */
export function rejected(message: string): CoreFailure {
  return new CoreFailure('config_rejected', message)
}
