import { DeviceError } from '../../../device/device-error.ts'
import { compactError, stackTrace } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'

/** Logs all uncaught errors and unhandled rejections. The browser also shows them in its console. */
export function logEscapedErrors(): void {
  addEventListener('error', ({ error, message }) => logLater(error ?? message))
  addEventListener('unhandledrejection', (event) => {
    // When the host ends, all running calls fail. The page shows that already.
    if (event.reason instanceof DeviceError && event.reason.code === 'unreachable') {
      event.preventDefault()
    } else logLater(event.reason)
  })
}

/** Deferred, because an error may occur during rendering, when a visible log must not be updated. */
function logLater(error: unknown): void {
  const line = `exception: ${compactError(error)} stack: ${stackTrace(error)}`
  queueMicrotask(() => commonPrint.log(line, 'warning'))
}
