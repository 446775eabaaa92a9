import { isBuiltInProxy } from '../core/groups/built-in-proxy.ts'
import { type Group, getCurrentSelectedName, getGroup } from '../core/groups/group.ts'
import { selectedMapProvider } from '../profiles/current-profile.ts'
import type { Mode } from '../settings/patch-clash-config.ts'
import { derive, family, hold } from '../state/container/provide.ts'
import { patchClashConfigProvider } from '../state/settings.ts'
import { platformProxyUsable } from './proxy-usable.ts'

/** The groups that the core reported last. */
export const groupsProvider = hold<readonly Group[]>([])

/** The groups whose lines carry the traffic in the present mode. */
export const simpleGroupsProvider = derive(({ watch }) =>
  simpleGroupsForMode(watch(groupsProvider), watch(patchClashConfigProvider).mode),
)

/** The group in which a person chooses a line; null where there is none. */
export const simpleCurrentGroupProvider = derive(
  ({ watch }) => simpleMainGroup(watch(simpleGroupsProvider)) ?? null,
)

export function simpleGroupsForMode(groups: readonly Group[], mode: Mode): Group[] {
  if (mode === 'direct') return []
  const takesPart = ({ name, hidden }: Group) => (mode === 'global' ? name === 'GLOBAL' : !hidden)
  return groups.filter((group) => takesPart(group) && platformProxyUsable(group, groups))
}

export const simpleMainGroup = (groups: readonly Group[]): Group | undefined =>
  groups.find(({ type }) => type === 'Selector') ?? groups[0]

/** The name of the member that the person has chosen in a group; null without a choice. */
export const proxyNameProvider = family((groupName: string) =>
  derive(({ watch }) => watch(selectedMapProvider).get(groupName) ?? null),
)

/** The name of a group's selected member; null if that isn't a line. */
export const selectedProxyNameProvider = family((groupName: string) =>
  derive(({ watch }) => {
    const group = getGroup(watch(groupsProvider), groupName)
    const name = group && getCurrentSelectedName(group, watch(proxyNameProvider(groupName)) ?? '')
    return !name || isBuiltInProxy(name) ? null : name
  }),
)
