import { compactError } from '../common/log/compact-error.ts'
import { commonPrint } from '../common/log/log.ts'
import { currentAppLocalizations } from '../texts/app-localizations.ts'
import { userFacingErrorMessage } from '../texts/user-facing-error-message.ts'

/** Logs what has failed, and gives the sentence that the person reads of it. */
export function reportFailure(what: string, failure: unknown): string {
  logFailure(what, failure)
  return userFacingErrorMessage(failure, currentAppLocalizations.value)
}

export const logFailure = (what: string, failure: unknown): void =>
  commonPrint.log(`${what} failed: ${compactError(failure)}`, 'warning')
