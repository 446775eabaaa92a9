import { isBuiltInProxy } from '../groups/built-in-proxy.ts'
import { type Definition, isLine, nameOf, namesIn } from './definitions.ts'
import type { Lines } from './exit-chain.ts'

/**
 * The main group, in which the person selects a line: the first visible selector that contains a line, else the first
 * visible group with one, else the first hidden one. Without any, all traffic is rejected.
 */
export function lineGroupOf(lines: Lines): string {
  const { proxies, 'proxy-groups': groups, 'proxy-providers': providers } = lines
  const hasOthers = proxies.some(isLine) || Object.keys(providers).length > 0
  const groupsByName = new Map(groups.map((group) => [nameOf(group), group]))
  const others = new Set(proxies.filter((proxy) => !isLine(proxy)).map(nameOf))
  const holdsLine = (group: Definition, visited = new Set<Definition>()): boolean =>
    namesIn(group.use).length > 0 ||
    (hasOthers && takesAll.some((key) => group[key] === true)) ||
    namesIn(group.proxies).some((name) => {
      const inner = groupsByName.get(name)
      if (!inner) return !isBuiltInProxy(name) && !others.has(name)
      if (visited.has(inner)) return false
      visited.add(inner)
      return holdsLine(inner, visited)
    })
  const holding = groups.filter((group) => holdsLine(group))
  const visible = holding.filter((group) => group.hidden !== true)
  const found = visible.find(({ type }) => type === 'select') ?? visible[0] ?? holding[0]
  return found ? nameOf(found) : 'REJECT'
}

/** Options that add all proxies or providers to a group without naming them. */
const takesAll = ['include-all', 'include-all-proxies', 'include-all-providers']
