/*
 * Turns the core's raw definitions into typed groups and sorts their members. Each definition is
 * parsed once into a shared `Proxy`, and the groups then refer to these objects by name. Sorting
 * by delay relies on that sharing, since it caches its keys by object, and it resolves nested
 * groups against the unsorted list.
 */
import { ascending } from '../../common/collections.ts'
import type { JsonObject } from '../../common/records/json.ts'
import { listOf, readAt, string } from '../../common/records/kind.ts'
import type { ComputeGroupsState } from './compute-groups-state.ts'
import { compareTo, type DelayState } from './delay-state.ts'
import { Group, getGroup } from './group.ts'
import { getGroupType } from './group-type.ts'
import { Proxy } from './proxy.ts'
import { computeRealSelectedProxyState } from './selected-proxy-state.ts'

/** Converts the core's list of proxies to the groups to show, each with its members in order. */
export function toGroups(state: ComputeGroupsState): Group[] {
  const { proxies: definitions, all: names } = state.proxiesData
  const proxies = new Map(Array.from(definitions, ([name, one]) => [name, Proxy.fromJson(one)]))
  // The order of `all` decides the order of the groups. Names without a definition, or whose type
  // is no group's, are skipped.
  const groups = names.flatMap((name) => {
    const definition = getGroupType(proxies.get(name)?.type ?? '') && definitions.get(name)
    return definition ? [readGroup(definition, proxies)] : []
  })
  switch (state.sortType) {
    case 'none':
      return groups
    case 'name':
      return groups.map((group) => ({ ...group, all: group.all.toSorted(byName) }))
    case 'delay':
      return sortByDelay(groups, state)
  }
}

/** Groups share their member objects, so that a group of 5,000 proxies needs no copies. */
function readGroup(definition: JsonObject, proxies: ReadonlyMap<string, Proxy>): Group {
  // In the raw definition `all` holds names, not proxies. It is read separately here and passed as
  // null below, so that `Group` doesn't try to parse the names as `Proxy` records.
  const names = readAt('all', memberNames, definition.all ?? null)
  const group = Group.fromJson({ ...definition, all: null })
  return { ...group, all: names.flatMap((name) => proxies.get(name) ?? []) }
}

const memberNames = listOf(string).or([])

const byName = (one: Proxy, other: Proxy) => ascending(one.name, other.name)

function sortByDelay(
  groups: readonly Group[],
  { delayMap, selectedMap, defaultTestUrl }: ComputeGroupsState,
): Group[] {
  const stateOf = ({ name }: Proxy, testUrl: string): DelayState => {
    const real = computeRealSelectedProxyState(name, groups, selectedMap)
    // A blank test URL falls back to that of the list being sorted. A missing or null delay
    // becomes 0, which ranks as untested.
    const delay = delayMap.get(real.testUrl?.trim() || testUrl)?.get(real.proxyName) ?? 0
    return { delay, group: getGroup(groups, name) !== undefined }
  }
  /** The sort keys by test URL and proxy, which most groups share. */
  const states = new Map<string, Map<Proxy, DelayState>>()
  return groups.map((group) => {
    const testUrl = group.testUrl?.trim() || defaultTestUrl.trim()
    const known = states.get(testUrl) ?? new Map<Proxy, DelayState>()
    states.set(testUrl, known)
    // Fills the cache before sorting, which makes the cast in `find` hold for each member
    // compared.
    for (const member of group.all)
      if (!known.has(member)) known.set(member, stateOf(member, testUrl))
    const find = (member: Proxy) => known.get(member) as DelayState
    return { ...group, all: group.all.toSorted((a, b) => compareTo(find(a), find(b))) }
  })
}
