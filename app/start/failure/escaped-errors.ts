import { DeviceError } from '../../../device/device-error.ts'
import { compactError, stackTrace } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'

/** Logs every error that nobody caught, for the life of the page. The browser reports it to its console as well. */
export function logEscapedErrors(): void {
  addEventListener('error', ({ error, message }) => logLater(error ?? message))
  addEventListener('unhandledrejection', (event) => {
    // When the host ends, so does all that was under way, and the page says it once.
    if (event.reason instanceof DeviceError && event.reason.code === 'unreachable') {
      event.preventDefault()
    } else logLater(event.reason)
  })
}

/** Later, since an error may escape in the middle of drawing, and a log that is shown would be drawn again. */
function logLater(error: unknown): void {
  const line = `exception: ${compactError(error)} stack: ${stackTrace(error)}`
  queueMicrotask(() => commonPrint.log(line, 'warning'))
}
