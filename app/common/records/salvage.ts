import { logFailure } from '../log/log.ts'
import { entriesOf, isList, isObject, type Json, type JsonObject, objectOf } from './json.ts'
import { Kind } from './kind.ts'
import type { Fields, RecordKind } from './record.ts'

/**
 * A record that tolerates damage: invalid fields are left out, and named in one line of the log. It still throws if the
 * rest can't be read either.
 */
export function salvaging<F extends Fields>(label: string, kind: RecordKind<F>): SalvagingKind<F> {
  const read = (json: Json) => decodeSalvaging(label, json, kind.fromJson)
  const { fields, defaults } = kind
  return Object.assign(new Kind(read, kind.toJson), {
    fields,
    defaults,
    strictFromJson: kind.fromJson,
  }) as never
}

export interface SalvagingKind<F extends Fields> extends RecordKind<F> {
  /** Throws for the first invalid value. */
  readonly strictFromJson: this['fromJson']
}

/** Decodes an object. If that fails, leaves out the values that the decoder refuses and tries again. */
export function decodeSalvaging<T>(label: string, json: Json, decode: (json: Json) => T): T {
  try {
    return decode(json)
  } catch (error) {
    if (!isObject(json)) throw error
    const dropped: string[] = []
    const accepts = (candidate: Json) => {
      try {
        decode(candidate)
        return true
      } catch {
        return false
      }
    }
    const rest = whileProbing(() => salvageEntries(json, accepts, dropped, ''))
    warn(`Discarded damaged ${label} values ${dropped.join(', ')}`, error)
    return whileProbing(() => decode(rest))
  }
}

/** Decodes; if that fails, logs it and returns the default. */
export function decodeOrRestoreDefault<T>(label: string, decode: () => T, fallback: () => T): T {
  try {
    return decode()
  } catch (error) {
    warn(`Discarded damaged ${label} and restored defaults`, error)
    return fallback()
  }
}

/** Above 0 while a document is decoded on trial. Nested readers then log nothing; the outermost one does. */
let probes = 0

function whileProbing<T>(run: () => T): T {
  probes++
  try {
    return run()
  } finally {
    probes--
  }
}

function warn(text: string, error: unknown): void {
  if (probes === 0) logFailure(text, error)
}

type Accepts = (candidate: Json) => boolean

/** Returns what can be read of a value, or undefined. Adds the paths of what was left out to `dropped`. */
function salvage(json: Json, accepts: Accepts, dropped: string[], path: string): Json | undefined {
  if (accepts(json)) return json
  const droppedInside: string[] = []
  const rest = isList(json)
    ? salvageItems(json, accepts, droppedInside, path)
    : isObject(json)
      ? salvageEntries(json, accepts, droppedInside, path)
      : undefined
  if (rest === undefined || isEmpty(rest) || !accepts(rest)) {
    dropped.push(path)
    return undefined
  }
  dropped.push(...droppedInside)
  return rest
}

const isEmpty = (json: readonly Json[] | JsonObject): boolean =>
  (isList(json) ? json : Object.keys(json)).length === 0

/**
 * For decoders that refuse an empty object: keeps the first entry that is valid alone, then each that is valid beside
 * it.
 */
function salvageEntries(
  json: JsonObject,
  accepts: Accepts,
  dropped: string[],
  path: string,
): JsonObject {
  const needed: Entry[] = []
  const acceptsEntries = (entries: readonly Entry[]) => accepts(objectOf([...needed, ...entries]))
  const salvageEntry = ([key, value]: Entry): Entry[] => {
    const acceptsHere = (candidate: Json) => acceptsEntries([[key, candidate]])
    const rest = salvage(value, acceptsHere, dropped, path ? `${path}.${key}` : key)
    return rest === undefined ? [] : [[key, rest]]
  }
  const entries = entriesOf(json)
  while (entries.length > 0 && !acceptsEntries([])) {
    needed.push(...salvageEntry(entries.shift() as Entry))
  }
  return objectOf([...needed, ...salvageInHalves(entries, acceptsEntries, salvageEntry)])
}

type Entry = [key: string, value: Json]

function salvageItems(
  items: readonly Json[],
  accepts: Accepts,
  dropped: string[],
  path: string,
): readonly Json[] {
  return salvageInHalves(items, accepts, (item, index) => {
    const rest = salvage(item, (one) => accepts([one]), dropped, `${path}[${index}]`)
    return rest === undefined ? [] : [rest]
  })
}

/** Finds the damaged items by bisection, since most of a long list is intact. */
function salvageInHalves<Part>(
  parts: readonly Part[],
  accepts: (parts: readonly Part[]) => boolean,
  salvageOne: (part: Part, index: number) => Part[],
  firstIndex = 0,
): readonly Part[] {
  if (accepts(parts)) return parts
  if (parts.length < 2) return parts.flatMap((part) => salvageOne(part, firstIndex))
  const middle = parts.length >> 1
  return [
    ...salvageInHalves(parts.slice(0, middle), accepts, salvageOne, firstIndex),
    ...salvageInHalves(parts.slice(middle), accepts, salvageOne, firstIndex + middle),
  ]
}
