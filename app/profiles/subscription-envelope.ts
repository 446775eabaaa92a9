import { decodeBase64 } from '../common/base64.ts'
import { parseJson } from '../common/json.ts'
import { number, oneOf, string } from '../common/kind.ts'
import { record } from '../common/record.ts'

const format = 'torvane-subscription'

/** The service and the app make the key of a subscription from it. */
const keyLabel = 'torvane-subscription-v1'

/** A subscription that only its own address can open. */
const Envelope = record({
  format: oneOf([format]),
  version: number,
  algorithm: oneOf(['aes-256-gcm']),
  salt: string,
  nonce: string,
  tag: string,
  data: string,
})

/** In characters; an envelope says what it is within them. */
export const envelopeStart = 128

/** Whether a downloaded file that begins so is encrypted by the service. */
export const isEnvelope = (start: string): boolean =>
  start.trimStart().startsWith('{') && start.includes(`"${format}"`)

/** Decrypts a subscription with the token in the address that it came from. */
export async function openEnvelope(envelope: Uint8Array, url: string): Promise<Uint8Array> {
  try {
    const { version, salt, nonce, tag, data } = Envelope.fromJson(
      parseJson(new TextDecoder().decode(envelope)),
    )
    const token = tokenOf(new URL(url))
    const iv = decodeBase64(nonce)
    const isSound = version === 1 && salt.length >= 16 && salt.length <= 128 && iv.length === 12
    if (!isSound || !token) throw new SyntaxError('Unknown form')
    const additionalData = encoder.encode(format)
    return new Uint8Array(
      await crypto.subtle.decrypt(
        { name: 'AES-GCM', iv, additionalData },
        await deriveKey(token, salt),
        joinBytes(decodeBase64(data), decodeBase64(tag)),
      ),
    )
  } catch (cause) {
    throw new SyntaxError('Invalid encrypted subscription', { cause })
  }
}

const encoder = new TextEncoder()

/** The parameter "token", or else the last part of the path. */
const tokenOf = ({ searchParams, pathname }: URL): string =>
  searchParams.get('token') ?? decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1))

async function deriveKey(token: string, salt: string): Promise<CryptoKey> {
  const secret = encoder.encode([keyLabel, token, salt].join('\0'))
  const key = await crypto.subtle.digest('SHA-256', secret)
  return crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['decrypt'])
}

/** Web cryptography takes the tag behind the data. */
function joinBytes(data: Uint8Array, tag: Uint8Array): Uint8Array<ArrayBuffer> {
  if (tag.length !== 16) throw new SyntaxError('Unknown tag')
  const joined = new Uint8Array(data.length + tag.length)
  joined.set(data)
  joined.set(tag, data.length)
  return joined
}
