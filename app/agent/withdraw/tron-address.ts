import { sha256 } from '@noble/hashes/sha2.js'
import { hexToBytes } from '@noble/hashes/utils.js'

export const tronAddressLength = 34

/** Whether the text is a TRON address with a valid checksum. */
export function isTronAddress(text: string): boolean {
  if (text.length !== tronAddressLength || !text.startsWith('T')) return false
  let value = 0n
  for (const character of text) {
    const digit = base58.indexOf(character)
    if (digit < 0) return false
    value = value * 58n + BigInt(digit)
  }
  if (value >> (24n * 8n) !== version) return false
  const bytes = hexToBytes(value.toString(16))
  const digest = sha256(sha256(bytes.subarray(0, 21)))
  return bytes.subarray(21).every((byte, index) => byte === digest[index])
}

const base58 = '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz'
/** The version, which is the first of an address's 25 bytes. */
const version = 0x41n
