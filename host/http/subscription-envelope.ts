import { createDecipheriv, hash } from 'node:crypto'

export const envelopeFormat = 'torvane-subscription'
export const envelopeCipher = 'aes-256-gcm'

/** How many bytes at the start of a file are enough to recognise an envelope. */
export const envelopeStart = 128

/** Whether a downloaded file that begins so is a subscription that the commercial service encrypted. */
export function isEnvelope(start: Buffer): boolean {
  const text = start.toString('latin1')
  return text.trimStart().startsWith('{') && text.includes(`"${envelopeFormat}"`)
}

/** Decrypts a subscription with the token in the URL from which it was downloaded. */
export function openEnvelope(envelope: Buffer, url: string): Buffer {
  try {
    const { format, version, algorithm, salt, nonce, tag, data } = JSON.parse(envelope.toString())
    const token = tokenOf(new URL(url))
    const initial = Buffer.from(nonce, 'base64')
    const isKnown = format === envelopeFormat && version === 1 && algorithm === envelopeCipher
    const isSound = salt.length >= 16 && salt.length <= 128 && initial.length === 12 && token
    if (!isKnown || !isSound) throw new SyntaxError('Unknown form')
    const decipher = createDecipheriv(envelopeCipher, envelopeKey(token, salt), initial, {
      authTagLength: 16,
    })
      .setAAD(Buffer.from(envelopeFormat))
      .setAuthTag(Buffer.from(tag, 'base64'))
    const subscription = decipher.update(data, 'base64')
    decipher.final()
    return subscription
  } catch (cause) {
    throw new SyntaxError('Invalid encrypted subscription', { cause })
  }
}

/** The URL's parameter "token", or else the last part of its path. */
const tokenOf = ({ searchParams, pathname }: URL): string =>
  searchParams.get('token') ?? decodeURIComponent(pathname.slice(pathname.lastIndexOf('/') + 1))

export const envelopeKey = (token: string, salt: string): Buffer =>
  hash('sha256', `torvane-subscription-v1\0${token}\0${salt}`, 'buffer')
