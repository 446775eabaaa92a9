import { isList, type Json, type JsonObject } from '../../common/records/json.ts'
import { anyObject, listOf, readAt, UnreadableError } from '../../common/records/kind.ts'

/** A proxy or a group as the core's configuration has it. */
export type Definition = JsonObject

/** The proxies or groups of a configuration; empty if the list is missing. Throws if it is invalid. */
export const definitionsOf = (
  configuration: JsonObject,
  key: 'proxies' | 'proxy-groups',
): readonly Definition[] => readAt(key, definitions, configuration[key] ?? null)

const definitions = listOf(
  anyObject.through<Definition>(
    (json) => {
      if (!nameOf(json)) throw new UnreadableError('an object with a name')
      return json
    },
    (definition) => definition,
  ),
).or([])

export const nameOf = (definition: Definition): string => textOf(definition.name)

/** Reads a text that YAML may have parsed as a number, since it had no quotes. */
export const textOf = (value: Json | undefined): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** Reads a list of names in a configuration, such as the members of a group. */
export const namesIn = (list: Json | undefined): string[] => (isList(list) ? list.map(textOf) : [])

/** Whether the proxy leads through a server. All other types connect directly or reject. */
export const isLine = ({ type }: Definition): boolean => !otherTypes.has(textOf(type).toLowerCase())

export const otherTypes: ReadonlySet<string> = new Set([
  'direct',
  'reject',
  'reject-drop',
  'dns',
  'pass',
])
