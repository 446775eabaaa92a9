import { hash, timingSafeEqual } from 'node:crypto'

/** Takes the same time wherever the texts differ, and tells nothing of a length. */
export function isSameSecret(one: string, other: string): boolean {
  return timingSafeEqual(hash('sha256', one, 'buffer'), hash('sha256', other, 'buffer'))
}
