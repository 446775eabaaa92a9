import type { CoreErrorCode } from '../../../device/core-protocol.ts'
import type { LogLevel } from '../../common/log/log-level.ts'

/** A call that the proxy core or the VPN service refused, or that didn't reach it. */
export class CoreMethodException extends Error {
  override readonly name = 'CoreMethodException'
  readonly code: CoreFailureCode
  readonly details: unknown

  constructor(code: CoreFailureCode, message: string, details: unknown = null) {
    super(message)
    this.code = code
    this.details = details
  }

  override toString(): string {
    return `${this.name}(${this.code}, ${this.message}, ${JSON.stringify(this.details)})`
  }
}

/** The core's error codes, and those for failures that the app detects. */
export type CoreFailureCode =
  | CoreErrorCode
  /** The connection to the core is broken. */
  | 'transport_error'
  /** The answer was empty. */
  | 'no_response'
  /** The VPN service has not carried out the request. */
  | 'service_refused'

/** A call has reached its timeout. */
export class CoreTimeoutException extends Error {
  override readonly name = 'CoreTimeoutException'

  constructor(method: string) {
    super(`Core method ${method} timed out`)
  }
}

/** Whether it is unknown if the core has carried out the call. */
export const isUnansweredCoreError = (error: unknown): boolean =>
  error instanceof CoreTimeoutException || hasCode(error, 'no_response', 'core_unavailable')

/** Calls to an unreachable core are logged at a low level, since the app shows that state. */
export const coreFailureLogLevel = (error: unknown): LogLevel =>
  error instanceof CoreTimeoutException || isCoreUnavailable(error) ? 'debug' : 'warning'

/** Whether the core is unreachable, so that every other call would fail too. */
export const isCoreUnavailable = (error: unknown): boolean =>
  hasCode(error, 'transport_disconnected', 'transport_error', 'core_unavailable')

const hasCode = (error: unknown, ...codes: CoreFailureCode[]): boolean =>
  error instanceof CoreMethodException && codes.includes(error.code)
