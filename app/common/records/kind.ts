import { entriesOf, isList, isObject, type Json, type JsonObject, objectOf } from './json.ts'

/** The JSON codec of a type: a strict decoder, and an encoder whose output it accepts. */
export class Kind<T> {
  /** Throws an `UnreadableError` if the JSON isn't valid for this type. */
  readonly fromJson: (json: Json) => T
  readonly toJson: (value: T) => Json

  constructor(fromJson: (json: Json) => T, toJson: (value: T) => Json) {
    this.fromJson = fromJson
    this.toJson = toJson
  }

  /** This type with a default, for missing values and null. */
  or(value: T): KindWithDefault<T> {
    return new KindWithDefault(
      (json) => (json === null ? value : this.fromJson(json)),
      this.toJson,
      value,
    )
  }

  /** This type or null, which is also the default for missing values. */
  get orNull(): KindWithDefault<T | null> {
    return new KindWithDefault<T | null>(
      (json) => (json === null ? null : this.fromJson(json)),
      (value) => (value === null ? null : this.toJson(value)),
      null,
    )
  }

  /** Converts the value after decoding and before encoding. */
  through<U>(read: (value: T) => U, write: (value: U) => T): Kind<U> {
    return new Kind(
      (json) => read(this.fromJson(json)),
      (value) => this.toJson(write(value)),
    )
  }
}

export class KindWithDefault<T> extends Kind<T> {
  readonly default: T

  constructor(fromJson: (json: Json) => T, toJson: (value: T) => Json, value: T) {
    super(fromJson, toJson)
    this.default = value
  }
}

export type ValueOf<K> = K extends Kind<infer T> ? T : never

/** The JSON has the wrong type or value. The message names the place and the expected type, but never the value. */
export class UnreadableError extends Error {
  override readonly name = 'UnreadableError'
  readonly expected: string
  readonly path: string

  constructor(expected: string, path = '') {
    super(`${path && `${path}: `}expected ${expected}`)
    this.expected = expected
    this.path = path
  }
}

/** Decodes the value of a key or index, which the error message then names. */
export function readAt<T>(place: string | number, kind: Kind<T>, json: Json): T {
  try {
    return kind.fromJson(json)
  } catch (error) {
    if (!(error instanceof UnreadableError)) throw error
    const name = typeof place === 'number' ? `[${place}]` : place
    const separator = /^($|\[)/.test(error.path) ? '' : '.'
    throw new UnreadableError(error.expected, name + separator + error.path)
  }
}

const same = <T>(value: T): T => value

/** Any JSON, null included. */
export const anyJson = new Kind<Json>(same, same)

/** Any JSON object. */
export const anyObject = new Kind<JsonObject>((json) => {
  if (!isObject(json)) throw new UnreadableError('an object')
  return json
}, same)

export const string = new Kind<string>((json) => {
  if (typeof json !== 'string') throw new UnreadableError('a text')
  return json
}, same)

export const boolean = new Kind<boolean>((json) => {
  if (typeof json !== 'boolean') throw new UnreadableError('true or false')
  return json
}, same)

/** A number, clamped to the range of 64 bits so that sums and products stay finite. */
export const number = new Kind<number>((json) => {
  const value = typeof json === 'bigint' ? Number(json) : json
  if (typeof value !== 'number' || Number.isNaN(value)) throw new UnreadableError('a number')
  return Math.max(-(2 ** 64), Math.min(value, 2 ** 64))
}, same)

/** A whole number; a fraction is dropped. For counts and measures only: an id is a `bigint`. */
export const integer = number.through(Math.trunc, same)

/** A 64-bit id, with all its digits. A fraction is dropped. */
export const bigint = new Kind<bigint>((json) => {
  const value = typeof json === 'bigint' ? json : BigInt(integer.fromJson(json))
  if (BigInt.asIntN(64, value) !== value) throw new UnreadableError('a 64-bit whole number')
  return value
}, same)

export function listOf<T>(item: Kind<T>): Kind<readonly T[]> {
  return new Kind<readonly T[]>(
    (json) => {
      if (!isList(json)) throw new UnreadableError('a list')
      return json.map((each, index) => readAt(index, item, each))
    },
    (list) => list.map(item.toJson),
  )
}

/** A set; in JSON, a list in the order of insertion. */
export const setOf = <T>(item: Kind<T>): Kind<ReadonlySet<T>> =>
  listOf(item).through<ReadonlySet<T>>(
    (list) => new Set(list),
    (set) => [...set],
  )

/** A map with any keys; in JSON, an object. The order is preserved. */
export function mapOf<T>(value: Kind<T>): Kind<ReadonlyMap<string, T>> {
  return new Kind<ReadonlyMap<string, T>>(
    (json) => {
      if (!isObject(json)) throw new UnreadableError('an object')
      const map = new Map<string, T>()
      for (const [key, each] of entriesOf(json)) map.set(key, readAt(key, value, each))
      return map
    },
    (map) => objectOf(Array.from(map, ([key, each]) => [key, value.toJson(each)])),
  )
}

/** An enumeration. If its names differ in JSON, pass an object that maps each name to JSON's. */
export function oneOf<const Name extends string>(names: readonly Name[]): Enumeration<Name>
export function oneOf<const Name extends string>(wireNames: Record<Name, string>): Enumeration<Name>
export function oneOf<Name extends string>(names: readonly Name[] | Record<Name, string>) {
  const wireNames = Array.isArray(names)
    ? Object.fromEntries(names.map((name) => [name, name]))
    : names
  return new Enumeration(wireNames as Record<Name, string>)
}

export class Enumeration<Name extends string> extends Kind<Name> {
  /** The names in the order of their declaration. */
  readonly names: readonly Name[]

  constructor(wireNames: Record<Name, string>) {
    const names = Object.keys(wireNames) as Name[]
    const byWireName = new Map<Json, Name>(names.map((name) => [wireNames[name], name]))
    const expected = `one of ${names.map((name) => wireNames[name]).join(', ')}`
    super(
      (json) => {
        const name = byWireName.get(json)
        if (name === undefined) throw new UnreadableError(expected)
        return name
      },
      (name) => wireNames[name],
    )
    this.names = names
  }
}
