import { DeviceError } from '../../../device/device-error.ts'

/** An error in one line, for the log. */
export function compactError(error: unknown): string {
  if (!(error instanceof DeviceError) || error.kind !== 'http') return String(error)
  const status = (error.details as { status?: number } | undefined)?.status
  return `${error.name}(${error.code}${status === undefined ? '' : `, HTTP ${status}`})`
}

/** The same with where it comes from, for a failure that may be the app's own fault. */
export const withStack = (error: unknown): string => `${compactError(error)}, ${stackTrace(error)}`

/** Where an error comes from; nothing for what isn't an `Error`. */
export function stackTrace(error: unknown): string {
  return (error instanceof Error && error.stack) || ''
}
