import { isBuiltInProxy } from '../built-in-proxy.ts'
import { type Definition, isLine, nameOf, namesIn } from './definitions.ts'
import type { Lines } from './exit-chain.ts'

/**
 * The group in which the person chooses their line: the first one to choose in that they can see and that holds a line,
 * else the first that holds one, else the first.
 */
export function lineGroupOf({ proxies, 'proxy-groups': groups }: Lines): string {
  const groupsByName = new Map(groups.map((group) => [nameOf(group), group]))
  const others = new Set(proxies.filter((proxy) => !isLine(proxy)).map(nameOf))
  const holdsLine = (group: Definition, visited = new Set<Definition>()): boolean =>
    drawsOnOthers(group) ||
    namesIn(group.proxies).some((name) => {
      const inner = groupsByName.get(name)
      if (!inner) return !isBuiltInProxy(name) && !others.has(name)
      if (visited.has(inner)) return false
      visited.add(inner)
      return holdsLine(inner, visited)
    })
  const visible = groups.filter((group) => group.hidden !== true && holdsLine(group))
  const found = visible.find(({ type }) => type === 'select') ?? visible[0] ?? groups[0]
  return found ? nameOf(found) : 'REJECT'
}

/** Whether it has members that it doesn't name. */
const drawsOnOthers = (group: Definition): boolean =>
  namesIn(group.use).length > 0 ||
  ['include-all', 'include-all-proxies', 'include-all-providers'].some((key) => group[key] === true)
