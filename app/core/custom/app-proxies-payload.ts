import { type Json, type JsonObject, objectOf } from '../../common/records/json.ts'
import type { CustomProxy } from './custom-proxy.ts'
import type { ProxyGroup } from './proxy-group.ts'

/**
 * The person's own proxies for the core, each with its dialer in this profile: the proxy or group that it connects
 * through. A dialer that leads back to the proxy itself is left out.
 */
export function appProxiesPayload(
  proxies: readonly CustomProxy[],
  /** The names of the dialers by the id of the proxy. */
  dialers: ReadonlyMap<bigint, string>,
  groups: readonly ProxyGroup[],
): JsonObject[] {
  const definitions = proxies.map(({ id, definition }) => {
    const dialer = dialers.get(id)
    return dialer === undefined ? definition : new Map([...definition, [dialerKey, dialer]])
  })
  const all = definitions.map(nameOf)
  const ways = new Map<Json | undefined, readonly (Json | undefined)[]>([
    ...definitions.map((definition) => [nameOf(definition), [definition.get(dialerKey)]] as const),
    ...groups.map(
      ({ name, proxies, includeAllProxies }) =>
        [name, [...(proxies ?? []), ...(includeAllProxies ? all : [])]] as const,
    ),
  ])
  const dialsItself = (name: Json | undefined) => {
    const reached = new Set(ways.get(name))
    // The loop also visits the items that it adds.
    for (const step of reached) for (const next of ways.get(step) ?? []) reached.add(next)
    return reached.has(name)
  }
  return definitions.map((definition) => {
    const entries = [...definition]
    return objectOf(
      dialsItself(nameOf(definition)) ? entries.filter(([key]) => key !== dialerKey) : entries,
    )
  })
}

type Definition = CustomProxy['definition']

const dialerKey = 'dialer-proxy'
const nameOf = (definition: Definition): Json | undefined => definition.get('name')
