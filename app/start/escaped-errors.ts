import { compactError, stackTrace } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'

/** Logs every error that nobody caught, for the life of the page. The browser reports it to its console as well. */
export function logEscapedErrors(): void {
  addEventListener('error', ({ error, message }) => logLater(error ?? message))
  addEventListener('unhandledrejection', ({ reason }) => logLater(reason))
}

/** Later, since an error may escape in the middle of drawing, and a log that is shown would be drawn again. */
function logLater(error: unknown): void {
  const line = `exception: ${compactError(error)} stack: ${stackTrace(error)}`
  queueMicrotask(() => commonPrint.log(line, 'warning'))
}
