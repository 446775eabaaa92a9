import type { CoreErrorCode } from '../../device/core-protocol.ts'

/** A call that the core can't fulfil, as the caller is told of it. */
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

/** Something in a configuration can't be used. */
export function rejected(message: string): CoreFailure {
  return new CoreFailure('config_rejected', message)
}
