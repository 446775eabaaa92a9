/*
 * Recognises SVG images and extracts embedded bytes from the text of an address alone, without
 * loading anything.
 */
import { decodeBase64 } from '../encodings/base64.ts'
import { compactError } from '../log/compact-error.ts'
import { commonPrint } from '../log/log.ts'

/** The bytes in a base64 `data:` URL; null for any other URL. */
export function getBase64(address: string): Uint8Array<ArrayBuffer> | null {
  const encoded = /base64,(.+)/.exec(address)?.[1]
  // An empty payload ends here too, since `.+` needs a character, and so isn't logged.
  if (!encoded) return null
  try {
    return decodeBase64(encoded)
  } catch (error) {
    commonPrint.log(`invalid base64 data ${compactError(error)}`, 'debug')
    return null
  }
}

export function isSvg(address: string): boolean {
  if (address.startsWith('data:')) return address.startsWith('data:image/svg+xml')
  // Parsing leaves out the query. A relative path can't be parsed and is tested whole.
  const path = URL.parse(address)?.pathname ?? address
  return path.toLowerCase().endsWith('.svg')
}
