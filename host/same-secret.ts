import { hash, timingSafeEqual } from 'node:crypto'

/** Compares two secrets in constant time. The hashes hide their lengths too. */
export function isSameSecret(one: string, other: string): boolean {
  return timingSafeEqual(hash('sha256', one, 'buffer'), hash('sha256', other, 'buffer'))
}
