import { DeviceError } from '../../../device/device-error.ts'

/** Formats an error on one line, for the log. */
export function compactError(error: unknown): string {
  if (!(error instanceof DeviceError) || error.kind !== 'http') return String(error)
  const status = (error.details as { status?: number } | undefined)?.status
  return `${error.name}(${error.code}${status === undefined ? '' : `, HTTP ${status}`})`
}

/** Formats an error on one line with its stack trace, for a failure that may be a bug of the app. */
export const withStack = (error: unknown): string => `${compactError(error)}, ${stackTrace(error)}`

/** The stack trace on one line; empty for a value that is no `Error`. */
export function stackTrace(error: unknown): string {
  return (error instanceof Error && error.stack) || ''
}
