import { DeviceError } from '../../device/device-error.ts'
import { CoreMethodException } from '../core/bridge/method-exception.ts'
import type { AppLocalizations, PlainTextKey } from './app-localizations.ts'

/** Returns the sentence that explains an error to the person. */
export function userFacingErrorMessage(error: unknown, texts: AppLocalizations): string {
  const sentence = sentences.get(isCoreFailure(error) ? error.code : nameOf(error))
  return (
    networkErrorMessage(error, texts) ??
    coreLaunchBlockedMessage(error, texts) ??
    portInUseMessage(error, texts) ??
    (sentence && texts[sentence]) ??
    (isCoreFailure(error) || error instanceof DeviceError ? error.message : String(error))
  )
}

/** The texts by the error's name or the core's error code. */
const sentences = new Map<string | undefined, PlainTextKey>([
  ['rule_set_empty', 'ruleSetEmptyTip'],
  ['rule_set_mixed', 'ruleSetMixedTip'],
  ['rule_set_invalid', 'ruleSetInvalidTip'],
  ['ReleaseNotVerifiedException', 'updateNotVerified'],
  ['SystemDownloadException', 'updateDownloadFailed'],
  ['AgeSecretKeyRequiredException', 'ageSecretKeyRequiredTip'],
])

/** The sentence for a failed request of the app or the proxy core; undefined for any other error. */
export function networkErrorMessage(error: unknown, texts: AppLocalizations): string | undefined {
  if (error instanceof DeviceError && error.kind === 'cancelled') return texts.networkCancelledError
  const failure = requestFailure(error)
  if (!failure) return undefined
  if (failure.status !== undefined) return refusal(failure.status, texts)
  const reason = requestReasons.get(failure.reason)
  if (reason) return texts[reason]
  return failure.detail ? texts.networkRequestFailed(failure.detail) : texts.unknownNetworkError
}

interface RequestFailure {
  status?: number
  reason?: string
  detail: string
}

function requestFailure(error: unknown): RequestFailure | undefined {
  if (error instanceof DeviceError && error.kind === 'http') {
    const details = error.details as { status?: number } | undefined
    return { status: details?.status, reason: error.code, detail: error.message.trim() }
  }
  if (!isCoreFailure(error)) return undefined
  const details = error.details as { statusCode?: number; reason?: string } | undefined
  const failure = { reason: details?.reason, detail: error.message }
  switch (error.code) {
    case 'request_bad_response':
      return {
        ...failure,
        status: details?.statusCode ?? (parseInt(error.message, 10) || undefined),
      }
    case 'request_error':
      return failure
    default:
      return undefined
  }
}

const requestReasons = new Map<string | undefined, PlainTextKey>([
  ['timeout', 'networkTimeoutError'],
  ['connect-timeout', 'networkTimeoutError'],
  ['send-timeout', 'networkTimeoutError'],
  ['receive-timeout', 'networkTimeoutError'],
  ['dns', 'networkHostLookupError'],
  ['tls', 'networkTlsError'],
  ['certificate', 'networkTlsError'],
  ['connection', 'networkConnectionError'],
])

function refusal(status: number, texts: AppLocalizations): string {
  if ([401, 403, 407].includes(status)) return texts.networkAccessDeniedError(status)
  if ([404, 410].includes(status)) return texts.networkNotFoundError(status)
  if (status === 429) return texts.networkRateLimitedError
  if (status >= 500 && status < 600) return texts.networkServerError(status)
  return texts.networkBadResponseError(status)
}

/** The sentence for a core that a system policy blocks from starting; undefined for any other error. */
export function coreLaunchBlockedMessage(
  error: unknown,
  texts: AppLocalizations,
): string | undefined {
  if (!(error instanceof DeviceError) || error.kind !== 'platform') return undefined
  const code = blockedByPolicy.find((code) => code === error.code)
  return code && texts.coreBlockedByPolicyTip(code)
}

function portInUseMessage(error: unknown, texts: AppLocalizations): string | undefined {
  if (!isCoreFailure(error) || error.code !== 'port_unavailable') return undefined
  const { usedPort } = (error.details ?? {}) as { usedPort?: number }
  return usedPort === undefined ? undefined : texts.portInUse(usedPort)
}

/** The Windows error codes for programs that a policy blocks. */
const blockedByPolicy = ['225', '577', '1260']

const isCoreFailure = (error: unknown) => error instanceof CoreMethodException

const nameOf = (error: unknown) => (error instanceof Error ? error.name : undefined)
