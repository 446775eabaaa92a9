import { parseJson, stringifyJson } from '../common/records/json.ts'
import { type Kind, listOf, mapOf, number, setOf, string } from '../common/records/kind.ts'
import { decodeOrRestoreDefault } from '../common/records/salvage.ts'

// Column types that SQLite doesn't have.

/** 1 or 0. */
export const flag = number.through(
  (value) => value !== 0,
  (value) => (value ? 1 : 0),
)

/** JSON text. If it is damaged, the row can't be read. */
export const jsonText = <T>(kind: Kind<T>): Kind<T> =>
  string.through(
    (text) => kind.fromJson(parseJson(text)),
    (value) => stringifyJson(kind.toJson(value)),
  )

/** JSON text that reads as the default when it is damaged. That is logged with the label. */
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
