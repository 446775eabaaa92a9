import { entriesOf, isObject, type Json, type JsonObject, objectOf } from './json.ts'
import {
  anyJson,
  Kind,
  KindWithDefault,
  mapOf,
  readAt,
  UnreadableError,
  type ValueOf,
} from './kind.ts'

/**
 * Describes a record once, from which come its type, its defaults, its strict decoder and its encoder:
 *
 *     export const Line = record({
 *       id: bigint,
 *       name: string.or(''),
 *       testUrl: string.orNull,
 *     }, { keys: kebabCase })
 *     export interface Line extends ValueOf<typeof Line> {}
 *
 *     const line: Line = { ...Line.defaults, id: 5n }
 *     Line.fromJson(Line.toJson({ ...line, name: 'Tokyo' }))
 *
 * A field without a default is required. The encoder writes every key, in the order of the fields. A record can be a
 * field of another one: `line: Line.orNull`. Two records are compared with `sameContent`.
 *
 * A second JSON format of the same record is described by another one that reuses its fields:
 * `record({ ...Line.fields, name: string }, { keys: snakeCase })`.
 */
export function record<F extends Fields>(fields: F, form: RecordForm<F> = {}): RecordKind<F> {
  const names = Object.keys(fields)
  const rest = names.find((name) => fields[name] === unknownKeys)
  const known = names
    .filter((name) => name !== rest)
    .map((name) => ({
      name,
      key: form.names?.[name] ?? form.keys?.(name) ?? name,
      kind: fields[name] as Kind<unknown>,
    }))
  const knownKeys = new Set(known.map(({ key }) => key))

  const kind = new Kind<Record<string, unknown>>(
    (json) => {
      if (!isObject(json)) throw new UnreadableError('an object')
      const object = form.upgrade ? form.upgrade(json) : json
      const value: Record<string, unknown> = {}
      for (const { name, key, kind } of known) value[name] = readAt(key, kind, object[key] ?? null)
      if (rest !== undefined) {
        value[rest] = new Map(entriesOf(object).filter(([key]) => !knownKeys.has(key)))
      }
      return value
    },
    (value) => {
      const json: Record<string, Json> = {}
      for (const { name, key, kind } of known) {
        if (value[name] !== null || !form.optional?.includes(name)) {
          json[key] = kind.toJson(value[name])
        }
      }
      if (rest === undefined) return json
      return objectOf([...Object.entries(json), ...(value[rest] as Map<string, Json>)])
    },
  )
  const defaults = names.flatMap((name) => {
    const field = fields[name]
    return field instanceof KindWithDefault ? [[name, field.default]] : []
  })
  return Object.assign(kind, { fields, defaults: Object.fromEntries(defaults) }) as never
}

export interface RecordKind<F extends Fields>
  extends Kind<{
    readonly [Name in keyof F]: ValueOf<F[Name]>
  }> {
  readonly toJson: (value: { readonly [Name in keyof F]: ValueOf<F[Name]> }) => JsonObject
  readonly fields: F
  /** The defaults of all fields that have one. */
  readonly defaults: {
    readonly [Name in keyof F as F[Name] extends KindWithDefault<any> ? Name : never]: ValueOf<
      F[Name]
    >
  }
}

export type Fields = { readonly [name: string]: Kind<any> }

export interface RecordForm<F> {
  /** Converts the name of a field to its JSON key, such as `snakeCase`. */
  keys?: (name: string) => string
  /** JSON keys that replace those of `keys`, by field. */
  names?: { readonly [Name in keyof F]?: string }
  /** The fields that are omitted from the JSON while they are null. */
  optional?: readonly (keyof F)[]
  /** Converts the JSON of older versions, before any field is read. */
  upgrade?: (json: JsonObject) => JsonObject
}

/** A field that collects all JSON keys unknown to the record. They are written back after the others. */
export const unknownKeys = mapOf(anyJson).or(new Map())

/** "disableUDP" becomes "disable-udp". */
export const kebabCase = (name: string): string =>
  name.replace(/(?<=[a-z\d])(?=[A-Z])/g, '-').toLowerCase()

/** "lastUpdateTime" becomes "last_update_time". */
export const snakeCase = (name: string): string => name.replace(/[A-Z]/g, '_$&').toLowerCase()
