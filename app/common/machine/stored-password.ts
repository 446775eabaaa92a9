import type { System } from '../../../device/system.ts'
import { decodeBase64Url, encodeBase64Url } from '../encodings/base64.ts'
import { string } from '../records/kind.ts'

/**
 * A password, which is stored obfuscated: "v1.<nonce>.<obfuscated bytes>". A plain-text one can be read too, and is
 * obfuscated by the next save. A damaged one reads as empty.
 */
export const storedPassword = string.through(reveal, hide)

/** Fetches the device's password mask, which reading and writing passwords needs. */
export async function preparePasswords(system: Pick<System, 'passwordMask'>): Promise<void> {
  mask = await system.passwordMask()
}

let mask: Uint8Array | undefined

export function requirePasswordMask(): Uint8Array {
  if (!mask) throw new Error('No password can be read or written before preparePasswords')
  return mask
}

function hide(password: string): string {
  if (password === '') return ''
  const nonce = crypto.getRandomValues(new Uint8Array(16))
  const hidden = combine(new TextEncoder().encode(password), nonce)
  return ['v1', encodeBase64Url(nonce), encodeBase64Url(hidden)].join('.')
}

function reveal(stored: string): string {
  const parts = /^v1\.([^.]*)\.([^.]*)$/s.exec(stored)
  if (!parts) return stored
  try {
    const [nonce, hidden] = parts.slice(1).map(decodeBase64Url) as [Uint8Array, Uint8Array]
    if (nonce.length !== 16) return ''
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(combine(hidden, nonce))
  } catch (error) {
    if (error instanceof SyntaxError || error instanceof TypeError) return ''
    throw error
  }
}

/** XORs the bytes with the mask and nonce. A second call restores them. */
function combine(bytes: Uint8Array, nonce: Uint8Array): Uint8Array {
  const table = requirePasswordMask()
  return bytes.map((byte, index) => byte ^ (nonce[index % 16] ?? 0) ^ (table[index % 16] ?? 0))
}
