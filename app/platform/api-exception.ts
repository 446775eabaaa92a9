import type { JsonObject } from '../common/records/json.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'

interface Refusal {
  /** Whether the service no longer knows the session that was sent. */
  readonly sessionEnded: boolean
  readonly code: string | null
  /** Null when no answer came that could be used. */
  readonly statusCode: number | null
  readonly data: JsonObject | null
  /** What is wrong with single fields of a form, as lists of messages by their names. */
  readonly errors: JsonObject
}

/** The service refused a request, or could not be reached. A person reads the message unchanged. */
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

/** For whatever a person can only try again. */
export const requestFailed = (cause: unknown): PlatformApiException =>
  new PlatformApiException(currentAppLocalizations.value.platformRequestFailed, {}, cause)

/** Whether the request failed because its session has ended. */
export const endedSession = (error: unknown): error is PlatformApiException =>
  error instanceof PlatformApiException && error.sessionEnded

/** Whether the service says that it no longer knows the session that it was asked with. */
export const endsSession = (envelope: JsonObject | undefined): boolean =>
  ['SESSION_INVALID', 'ACCOUNT_SUSPENDED'].includes(envelope?.code as string)

/** What the service told of the devices when it refused one more; null for any other failure. */
export const deviceLimitOf = (error: unknown): JsonObject | null =>
  error instanceof PlatformApiException && error.code === 'DEVICE_LIMIT_EXCEEDED'
    ? error.data
    : null
