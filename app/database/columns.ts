import { parseJson, stringifyJson } from '../common/records/json.ts'
import { type Kind, listOf, mapOf, number, setOf, string } from '../common/records/kind.ts'
import { decodeOrRestoreDefault } from '../common/records/salvage.ts'

// How values stand in columns for which SQLite has no type.

/** 1 or 0. */
export const flag = number.through(
  (value) => value !== 0,
  (value) => (value ? 1 : 0),
)

/** JSON text. A damaged one makes the whole row unreadable. */
export const jsonText = <T>(kind: Kind<T>): Kind<T> =>
  string.through(
    (text) => kind.fromJson(parseJson(text)),
    (value) => stringifyJson(kind.toJson(value)),
  )

/** JSON text that reads as the default when it is damaged. The log then names it by the label. */
export const restoredJsonText = <T>(label: string, kind: Kind<T>, byDefault: T): Kind<T> =>
  string.through(
    (text) => {
      const decode = () => kind.fromJson(parseJson(text))
      return decodeOrRestoreDefault(label, decode, () => byDefault)
    },
    (value) => stringifyJson(kind.toJson(value)),
  )

export const stringMap = restoredJsonText('string map', mapOf(string), new Map())
export const stringList = restoredJsonText('string list', listOf(string), [])
export const stringSet = restoredJsonText('string set', setOf(string), new Set())
