import { type Channels, googleChannel } from '../../../device/channels.ts'
import { DeviceError } from '../../../device/device-error.ts'
import { MessageException } from '../../common/exceptions.ts'
import type { Json, JsonObject } from '../../common/records/json.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'

/**
 * Asks the phone's credential manager for one of its Google accounts. The phone keeps the request open until the signal
 * is aborted, so the caller must abort it in any case.
 */
export async function askCredentialManager(
  answer: JsonObject,
  channels: Channels,
  signal: AbortSignal,
): Promise<JsonObject> {
  const { challenge, nonce, server_client_id } = answer
  if (!isRandomText(challenge) || !isRandomText(nonce) || !isClientId(server_client_id)) {
    throw unusable(new SyntaxError('The challenge is none for Google'))
  }
  signal.throwIfAborted()
  const request = { request_id: challenge }
  // The phone may answer with an error when the request has already ended.
  const end = () => channels.call(googleChannel, 'cancel', request).catch(() => {})
  signal.addEventListener('abort', () => void end())
  const credential = await channels
    .call(googleChannel, 'authorize', { ...request, server_client_id, nonce })
    .catch((cause: unknown) => {
      if (!(cause instanceof DeviceError) || cause.code !== 'cancelled') throw unusable(cause)
      throw new MessageException(currentAppLocalizations.value.platformGoogleCancelled)
    })
  if (typeof credential === 'string' && credential.length > 0 && credential.length <= 16_384) {
    return { challenge, credential }
  }
  throw unusable(new SyntaxError('The credential is none of Google'))
}

const isRandomText = (json: Json | undefined): json is string =>
  typeof json === 'string' && json.length === 64

const isClientId = (json: Json | undefined): json is string =>
  typeof json === 'string' && /^\d+-[\w-]+\.apps\.googleusercontent\.com$/.test(json)

const unusable = (cause: unknown) =>
  new MessageException(currentAppLocalizations.value.platformRequestFailed, { cause })
