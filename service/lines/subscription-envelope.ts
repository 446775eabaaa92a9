import { createCipheriv, randomBytes } from 'node:crypto'
import {
  envelopeCipher,
  envelopeFormat,
  envelopeKey,
} from '../../host/http/subscription-envelope.ts'

/** Encrypts a subscription for whoever knows the token in its address. Returns the JSON to answer with. */
export function encryptSubscription(
  subscription: string | Uint8Array,
  token: string,
  salt = randomBytes(16).toString('hex'),
) {
  const nonce = randomBytes(12)
  const cipher = createCipheriv(envelopeCipher, envelopeKey(token, salt), nonce).setAAD(
    Buffer.from(envelopeFormat),
  )
  const data = Buffer.concat([cipher.update(subscription), cipher.final()])
  return {
    format: envelopeFormat,
    version: 1,
    algorithm: envelopeCipher,
    salt,
    nonce: nonce.toString('base64'),
    tag: cipher.getAuthTag().toString('base64'),
    data: data.toString('base64'),
  }
}
