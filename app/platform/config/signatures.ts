import { decodeBase64 } from '../../common/encodings/base64.ts'
import type { JsonObject } from '../../common/records/json.ts'
import type { PlatformKeys } from './config.ts'

/** Throws unless one of the keys has signed the message. The signature is JSON with "key_id" and "signature". */
export async function verifyPlatformSignature(
  message: Uint8Array<ArrayBuffer>,
  { key_id: keyId, signature }: JsonObject,
  keys: PlatformKeys,
): Promise<void> {
  const key = keys.get(keyId as string)
  if (!key || typeof signature !== 'string' || signature.length > 128) {
    throw new SyntaxError('Untrusted platform signature key')
  }
  const publicKey = await crypto.subtle.importKey('raw', key, 'Ed25519', false, ['verify'])
  if (!(await crypto.subtle.verify('Ed25519', publicKey, decodeBase64(signature), message))) {
    throw new SyntaxError('Invalid platform signature')
  }
}

/** Joins parts with length prefixes, so that no bytes can be shifted between them. */
export function platformSignatureMessage(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const message = new Uint8Array(parts.reduce((length, part) => length + 4 + part.length, 0))
  const lengths = new DataView(message.buffer)
  let at = 0
  for (const part of parts) {
    lengths.setUint32(at, part.length)
    message.set(part, at + 4)
    at += 4 + part.length
  }
  return message
}
