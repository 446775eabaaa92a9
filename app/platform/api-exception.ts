import type { JsonObject } from '../common/records/json.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'

interface Refusal {
  /** Whether the service no longer knows the session that was sent. */
  readonly sessionEnded: boolean
  readonly code: string | null
  /** The HTTP status code; null without a usable answer. */
  readonly statusCode: number | null
  readonly data: JsonObject | null
  /** Error messages for single form fields, as lists by field name. */
  readonly errors: JsonObject
}

/** The service refused a request or could not be reached. The message is shown to the person as it is. */
export class PlatformApiException extends Error implements Refusal {
  override readonly name = 'PlatformApiException'
  readonly sessionEnded
  readonly code
  readonly statusCode
  readonly data
  readonly errors

  constructor(message: string, refusal: Partial<Refusal> = {}, cause?: unknown) {
    super(message, { cause })
    this.sessionEnded = refusal.sessionEnded ?? false
    this.code = refusal.code ?? null
    this.statusCode = refusal.statusCode ?? null
    this.data = refusal.data ?? null
    this.errors = refusal.errors ?? {}
  }

  override toString(): string {
    return this.message
  }
}

/** The general failure, after which a person can only retry. */
export const requestFailed = (cause: unknown): PlatformApiException =>
  new PlatformApiException(currentAppLocalizations.value.platformRequestFailed, {}, cause)

/** Whether the service has refused the request. Otherwise it may have carried it out all the same. */
export const isAnswered = (error: unknown): boolean =>
  error instanceof PlatformApiException && error.statusCode !== null && error.statusCode < 500

/** Whether the request failed because its session has ended. */
export const endedSession = (error: unknown): error is PlatformApiException =>
  error instanceof PlatformApiException && error.sessionEnded

/** Whether an answer says that the request's session has ended. */
export const endsSession = (envelope: JsonObject | undefined): boolean =>
  ['SESSION_INVALID', 'ACCOUNT_SUSPENDED'].includes(envelope?.code as string)

/** The list of devices in a refusal by the device limit; null for any other failure. */
export const deviceLimitOf = (error: unknown): JsonObject | null =>
  error instanceof PlatformApiException && error.code === 'DEVICE_LIMIT_EXCEEDED'
    ? error.data
    : null
