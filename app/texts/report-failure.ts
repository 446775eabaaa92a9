import { logFailure } from '../common/log/log.ts'
import { currentAppLocalizations } from './app-localizations.ts'
import { userFacingErrorMessage } from './user-facing-error-message.ts'

/** Logs a failure, and returns the sentence that explains it to the person. */
export function reportFailure(what: string, failure: unknown): string {
  logFailure(`${what} failed`, failure)
  return userFacingErrorMessage(failure, currentAppLocalizations.value)
}
