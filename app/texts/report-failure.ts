import { logFailure } from '../common/log/log.ts'
import { currentAppLocalizations } from './app-localizations.ts'
import { userFacingErrorMessage } from './user-facing-error-message.ts'

/** Logs what has failed, and gives the sentence that the person reads of it. */
export function reportFailure(what: string, failure: unknown): string {
  logFailure(`${what} failed`, failure)
  return userFacingErrorMessage(failure, currentAppLocalizations.value)
}
