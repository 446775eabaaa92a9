/**
 * Sort keys for a list (fractional indexing): "a0", "a1" to "az", then "b00" to "bzz", and so on. They are compared by
 * code units. Another key fits between any two, so a record can be moved without changing the others.
 */
export function generateNKeysBetween(count: number): string[] {
  return orderKeys().take(Math.max(0, count)).toArray()
}

/** Adds sort keys to the records of a list, which keep their order. */
export function inListOrder<T>(records: readonly T[]): (T & { order: string })[] {
  const keys = generateNKeysBetween(records.length)
  return records.map((record, index) => ({ ...record, order: keys[index] as string }))
}

const digits = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz'

function* orderKeys(): Generator<string, never> {
  for (let length = 1; ; length++) {
    const letter = String.fromCharCode('a'.charCodeAt(0) + length - 1)
    for (const number of numbers(length)) yield letter + number
  }
}

function* numbers(length: number): Generator<string> {
  if (length === 0) yield ''
  else for (const start of numbers(length - 1)) for (const digit of digits) yield start + digit
}
