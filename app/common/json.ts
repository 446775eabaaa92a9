/**
 * JSON that keeps what `JSON.parse` loses: every digit of a whole number, and the order of keys that look like numbers.
 * A whole number that a `number` can't hold exactly is a `bigint`.
 */
export type Json = null | boolean | number | bigint | string | readonly Json[] | JsonObject
/** For keys that are names from outside, read it with `entriesOf` and make it with `objectOf`. */
export type JsonObject = { readonly [key: string]: Json }

/** Fails with a `SyntaxError` that shows nothing of the text. */
export function parseJson(text: string): Json {
  for (const markLosses of [markLongNumbers, markEach]) {
    try {
      const marked = markLosses(text)
      return marked === text ? JSON.parse(text) : restore(JSON.parse(marked))
    } catch {
      // The text is broken, or the fast way took a part of a string for a number.
    }
  }
  throw new SyntaxError('The text is not valid JSON')
}

export function stringifyJson(json: Json): string {
  if (typeof json === 'string') return JSON.stringify(json)
  if (typeof json === 'number') return Number.isFinite(json) ? String(json) : 'null'
  if (typeof json !== 'object' || json === null) return String(json)
  let members = ''
  if (isList(json)) {
    for (const item of json) members += `${members && ','}${stringifyJson(item)}`
    return `[${members}]`
  }
  for (const [key, value] of entriesOf(json)) {
    members += `${members && ','}${JSON.stringify(key)}:${stringifyJson(value)}`
  }
  return `{${members}}`
}

export const isList = (json: Json | undefined): json is readonly Json[] => Array.isArray(json)

export const isObject = (json: Json | undefined): json is JsonObject =>
  typeof json === 'object' && json !== null && !Array.isArray(json)

/** The members in the order in which they were written. */
export function entriesOf(object: JsonObject): [string, Json][] {
  const keys = keyOrders.get(object)
  return keys ? keys.map((key) => [key, object[key] as Json]) : Object.entries(object)
}

export function objectOf(entries: readonly (readonly [string, Json])[]): JsonObject {
  const object = Object.fromEntries(entries)
  if (entries.some(([key]) => /^\d+$/.test(key))) {
    keyOrders.set(object, [...new Set(entries.map(([key]) => key))])
  }
  return object
}

/** An object puts keys that look like numbers before all others. Here is the order of those that have some. */
const keyOrders = new WeakMap<JsonObject, readonly string[]>()

/** Stands before what `JSON.parse` would lose, in a string of its own. Nobody outside can know it. */
const mark = `~${Math.random().toString(36).slice(2, 10)}~`

const numberLikeKey = /"\d+"\s*:/

/**
 * Marks the whole numbers of 16 digits and more. It is fast because it doesn't follow the strings: a mark inside one
 * closes it too early, which always leaves a text that is no JSON.
 */
function markLongNumbers(text: string): string {
  if (numberLikeKey.test(text) || !text.isWellFormed()) return markEach(text)
  const bytes = encoder.encode(text)
  const marked = new Uint8Array(bytes.length * 2)
  let length = 0
  let done = 0
  const put = (piece: Uint8Array) => {
    marked.set(piece, length)
    length += piece.length
  }
  // So many digits in a row can't hide between two places that are 16 apart.
  for (let at = 15; at < bytes.length; at += 16) {
    if (!isDigit(bytes[at])) continue
    let start = at
    let end = at + 1
    while (isDigit(bytes[start - 1])) start--
    while (isDigit(bytes[end])) end++
    if (end - start < 16) continue
    if (bytes[start - 1] === minus) start--
    let before = start - 1
    while (blanks.includes(bytes[before])) before--
    if (!valueOpeners.includes(bytes[before])) continue
    put(bytes.subarray(done, start))
    put(openMark)
    put(bytes.subarray(start, end))
    put(closeMark)
    done = end
    at = end - 1
  }
  if (done === 0) return text
  put(bytes.subarray(done))
  return decoder.decode(marked.subarray(0, length))
}

const encoder = new TextEncoder()
const decoder = new TextDecoder('utf-8', { ignoreBOM: true })
const openMark = encoder.encode(`"${mark}`)
const closeMark = encoder.encode('"')
const minus = encoder.encode('-')[0]
const blanks: readonly unknown[] = [...encoder.encode(' \t\r\n')]
/** What a value can follow: nothing, or one of these. */
const valueOpeners: readonly unknown[] = [undefined, ...encoder.encode(':,[')]
const isDigit = (byte = 0) => byte >= 0x30 && byte <= 0x39

const stringOrNumber = /"[^"\\]*(?:\\.[^"\\]*)*"(?:\s*:)?|-?\d[\d.eE+-]*/gs

/** Marks long whole numbers and keys that look like numbers, string by string. */
function markEach(text: string): string {
  return text.replace(stringOrNumber, (token) => {
    if (/^"\d+"\s*:$/.test(token)) return `"${mark}${token.slice(1)}`
    return /^-?\d{16,}$/.test(token) ? `"${mark}${token}"` : token
  })
}

type Parsed = { [key: string]: Json } | Json[] | string | number | boolean | null

/** Puts the exact values in the places of the marked ones. */
function restore(value: Parsed): Json {
  if (typeof value === 'string') {
    return value.startsWith(mark) ? exactNumber(value.slice(mark.length)) : value
  }
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) {
    for (let index = 0; index < value.length; index++)
      value[index] = restore(value[index] as Parsed)
    return value
  }
  let hasMarkedKey = false
  for (const key in value) {
    const item = value[key] as Parsed
    const exact = restore(item)
    if (exact !== item) value[key] = exact
    if (key.startsWith(mark)) hasMarkedKey = true
  }
  if (!hasMarkedKey) return value
  return objectOf(Object.entries(value).map(([key, item]) => [key.replace(mark, ''), item]))
}

function exactNumber(digits: string): number | bigint {
  const rounded = Number(digits)
  return Number.isSafeInteger(rounded) ? rounded : BigInt(digits)
}
