/**
 * JSON that keeps what `JSON.parse` loses: every digit of a whole number, and the order of keys that look like numbers.
 * A whole number that a `number` can't hold exactly is a `bigint`.
 */
export type Json = null | boolean | number | bigint | string | readonly Json[] | JsonObject
/** For keys from outside, use `entriesOf` and `objectOf`, which preserve their order and "__proto__". */
export type JsonObject = { readonly [key: string]: Json }

/** Throws a `SyntaxError` whose message doesn't quote the text, which may hold secrets. */
export function parseJson(text: string): Json {
  try {
    return numberLikeKey.test(text) ? parseWithMarkedKeys(text) : parseNumbers(text)
  } catch {
    throw new SyntaxError('The text is not valid JSON')
  }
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

/** The object's entries, in the order of the JSON text. */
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

/** The written order of keys, for objects with integer-like keys: JavaScript moves those to the front. */
const keyOrders = new WeakMap<JsonObject, readonly string[]>()

const numberLikeKey = /"\d+"\s*:/

/** Parses with a prefix on integer-like keys, and then restores them and notes their order in `keyOrders`. */
function parseWithMarkedKeys(text: string): Json {
  const mark = `~${Math.random()}~`
  const unmark = (json: Json): Json => {
    if (isList(json)) return json.map(unmark)
    if (!isObject(json)) return json
    return objectOf(
      Object.entries(json).map(([key, item]) => [key.replace(mark, ''), unmark(item)]),
    )
  }
  return unmark(parseNumbers(text.replace(/(?<!\\)"(?=\d+"\s*:)/g, `"${mark}`)))
}

/** Parses with the fast `JSON.parse`, then replaces each rounded integer by its exact `bigint`. */
function parseNumbers(text: string): Json {
  const json: Json = JSON.parse(text)
  const numbers = findLongNumbers(text)
  if (numbers.length === 0) return json
  let next = 0
  const exact = (item: Json): Json => {
    if (typeof item === 'number') {
      return item === Number(numbers[next]) ? (numbers[next++] as bigint) : item
    }
    if (typeof item === 'object' && item !== null) restore(item as Container)
    return item
  }
  // Two loops, because one for both is several times slower.
  const restore = (parent: Container) => {
    if (Array.isArray(parent)) parent.forEach((item, index) => (parent[index] = exact(item)))
    else for (const key in parent) parent[key] = exact(parent[key] as Json)
  }
  const result = exact(json)
  // If some are left over, a string contained digits: parse again, slowly.
  return next === numbers.length ? result : JSON.parse(text, exactNumber)
}

type Container = Json[] | { [key: string]: Json }

/** Finds the integers that `number` would round, in their order. May also find digits within strings. */
function findLongNumbers(text: string): bigint[] {
  const numbers: bigint[] = []
  // Checks every 16th character only, since 16 digits in a row always include one of them.
  for (let at = 15; at < text.length; at += 16) {
    if (!isDigit(text, at)) continue
    let start = at
    while (isDigit(text, start - 1)) start--
    if (text[start - 1] === '-') start--
    longNumber.lastIndex = start
    const digits = longNumber.exec(text)?.[0]
    if (digits === undefined) continue
    if (!Number.isSafeInteger(Number(digits))) numbers.push(BigInt(digits))
    at = longNumber.lastIndex - 1
  }
  return numbers
}

const longNumber = /(?<=(?:^|[:,[])\s*)-?\d{16,}(?=\s*(?:$|[,\]}]))/y

function isDigit(text: string, at: number): boolean {
  const code = text.charCodeAt(at)
  return code >= 48 && code <= 57
}

/** A reviver for `JSON.parse` that keeps integers exact, and makes it many times slower. */
function exactNumber(_key: string, value: Json, context?: { source?: string }): Json {
  const isRounded = typeof value === 'number' && !Number.isSafeInteger(value)
  const digits = context?.source ?? ''
  return isRounded && /^-?\d+$/.test(digits) ? BigInt(digits) : value
}
