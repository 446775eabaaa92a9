import { isList, isObject, type Json } from './json.ts'
import { anyJson, type Kind, listOf, mapOf, string, UnreadableError } from './kind.ts'

// Lenient types, for values from outside whose format varies.

/** True for `true`, and false for anything else. */
export const isTrue = anyJson
  .through(
    (json) => json === true,
    (flag) => flag,
  )
  .or(false)

/** Null for anything but an object. */
export const ifObject = <T>(kind: Kind<T>) =>
  anyJson
    .through<T | null>(
      (json) => (isObject(json) ? kind.fromJson(json) : null),
      (value) => (value === null ? null : kind.toJson(value)),
    )
    .or(null)

/** An empty list for anything but a list. */
export const ifList = <T>(item: Kind<T>) => {
  const list = listOf(item)
  return anyJson.through((json) => (isList(json) ? list.fromJson(json) : []), list.toJson).or([])
}

/** An enumeration with a fallback for unknown names, since a newer version may have more of them. */
export const nameOr = <const Name extends string>(fallback: Name, names: readonly Name[]) =>
  anyJson.through<Name>(
    (json) => names.find((name) => name === json) ?? fallback,
    (name) => name,
  )

/** A text, which may be a number in JSON. */
export const textOrNumber = anyJson.through(
  (json) =>
    typeof json === 'number' || typeof json === 'bigint' ? String(json) : string.fromJson(json),
  (text) => text,
)

export const filledText = string.through(
  (text) => {
    if (text === '') throw new UnreadableError('a text that is not empty')
    return text
  },
  (text) => text,
)

/** A list without its invalid items. */
export const soundListOf = <T>(item: Kind<T>): Kind<readonly T[]> =>
  listOf(anyJson).through<readonly T[]>(
    (list) => list.flatMap((json) => readIfSound(item, json)),
    (list) => list.map(item.toJson),
  )

/** A map without its invalid values. */
export const soundMapOf = <T>(value: Kind<T>): Kind<ReadonlyMap<string, T>> =>
  mapOf(anyJson).through<ReadonlyMap<string, T>>(
    (map) =>
      new Map(
        [...map].flatMap(([key, json]) =>
          readIfSound(value, json).map((each) => [key, each] as const),
        ),
      ),
    (map) => new Map(Array.from(map, ([key, each]) => [key, value.toJson(each)])),
  )

function readIfSound<T>(kind: Kind<T>, json: Json): [T] | [] {
  try {
    return [kind.fromJson(json)]
  } catch (error) {
    if (error instanceof UnreadableError) return []
    throw error
  }
}
