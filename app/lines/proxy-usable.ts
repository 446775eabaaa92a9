import { isBuiltInProxy } from '../core/groups/built-in-proxy.ts'
import { type Group, getGroup } from '../core/groups/group.ts'
import type { Proxy } from '../core/groups/proxy.ts'

/** Whether traffic through the proxy can reach a line; through a group, when one of its members can. */
export function platformProxyUsable(
  { name, type }: Pick<Proxy, 'name' | 'type'>,
  groups: readonly Group[],
  visited: Set<string> = new Set(),
): boolean {
  if (isBuiltInProxy(name) || /^(direct|reject|reject-?drop)$/i.test(type)) return false
  const group = getGroup(groups, name)
  if (!group) return true
  // This group was searched before, as groups can contain each other.
  if (visited.has(name)) return false
  visited.add(name)
  return group.all.some((member) => platformProxyUsable(member, groups, visited))
}
