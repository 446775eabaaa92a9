import { isList, isObject, type Json } from './json.ts'
import { anyJson, type Kind, listOf, mapOf, string, UnreadableError } from './kind.ts'

// Kinds for values from outside, which aren't always written in one way.

/** True only where JSON says exactly that. */
export const isTrue = anyJson
  .through(
    (json) => json === true,
    (flag) => flag,
  )
  .or(false)

/** Null for whatever is no object. */
export const ifObject = <T>(kind: Kind<T>) =>
  anyJson
    .through<T | null>(
      (json) => (isObject(json) ? kind.fromJson(json) : null),
      (value) => (value === null ? null : kind.toJson(value)),
    )
    .or(null)

/** Empty for whatever is no list. */
export const ifList = <T>(item: Kind<T>) => {
  const list = listOf(item)
  return anyJson.through((json) => (isList(json) ? list.fromJson(json) : []), list.toJson).or([])
}

/** One of the names; the fallback for whatever else is there, as a newer version may know more of them. */
export const nameOr = <const Name extends string>(fallback: Name, names: readonly Name[]) =>
  anyJson.through<Name>(
    (json) => names.find((name) => name === json) ?? fallback,
    (name) => name,
  )

/** A text, which may also come as a number. */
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

/** A list that loses only those items which can't be read. */
export const soundListOf = <T>(item: Kind<T>): Kind<readonly T[]> =>
  listOf(anyJson).through<readonly T[]>(
    (list) => list.flatMap((json) => readIfSound(item, json)),
    (list) => list.map(item.toJson),
  )

/** Values by names, of which only those are lost that can't be read. */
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
