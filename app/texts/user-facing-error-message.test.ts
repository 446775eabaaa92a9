import { expect, test } from 'vitest'
import { DeviceError } from '../../device/device-error.ts'
import { MessageException, ReleaseNotVerifiedException } from '../common/exceptions.ts'
import { type CoreFailureCode, CoreMethodException } from '../core/bridge/method-exception.ts'
import { currentAppLocalizations } from './app-localizations.ts'
import { userFacingErrorMessage } from './user-facing-error-message.ts'

const texts = currentAppLocalizations.value

const core = (code: CoreFailureCode, message = '', details?: unknown) =>
  new CoreMethodException(code, message, details)
const http = (code: string, status?: number) =>
  new DeviceError('http', 'reset by peer', { code, details: { status } })

test.each([
  [new MessageException('Connection failed'), 'Connection failed'],
  [new ReleaseNotVerifiedException('torvane.apk'), texts.updateNotVerified],
  [new DeviceError('file-system', 'The disk is full', { code: 'ENOSPC' }), 'The disk is full'],
  [new DeviceError('platform', 'refused', { code: '1260' }), texts.coreBlockedByPolicyTip(1260)],
  [new RangeError('too far'), 'RangeError: too far'],
  ['a word', 'a word'],

  [core('rule_set_mixed', 'mixed'), texts.ruleSetMixedTip],
  [core('config_rejected', 'rule 3: no such proxy'), 'rule 3: no such proxy'],
  [core('port_unavailable', 'taken', { usedPort: 7890 }), texts.portInUse(7890)],
  [core('port_unavailable', 'no permission'), 'no permission'],
  [core('request_bad_response', '502 Bad Gateway'), texts.networkServerError(502)],
  [core('request_bad_response', 'gone', { statusCode: 410 }), texts.networkNotFoundError(410)],
  [core('request_error', '10 s are over', { reason: 'timeout' }), texts.networkTimeoutError],
  [core('request_error', '3 hops failed'), texts.networkRequestFailed('3 hops failed')],
  [core('request_error'), texts.unknownNetworkError],

  [http('tls'), texts.networkTlsError],
  [http('unknown'), texts.networkRequestFailed('reset by peer')],
  [http('bad-response', 407), texts.networkAccessDeniedError(407)],
  [http('bad-response', 429), texts.networkRateLimitedError],
  [http('bad-response', 418), texts.networkBadResponseError(418)],
  [new DeviceError('cancelled', 'aborted'), texts.networkCancelledError],
])('%o is told as "%s"', (error, sentence) => {
  expect(userFacingErrorMessage(error, texts)).toBe(sentence)
})
