import { isList, isObject } from '../../common/records/json.ts'
import { anyJson, type Kind, listOf, string, UnreadableError } from '../../common/records/kind.ts'

// How the service writes some of its values.

/** True only where the service says exactly that. */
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

/** One of the names; the fallback for whatever else is there, as a newer service may know more of them. */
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
