import { type Group, getCurrentSelectedName, getGroup } from './group.ts'

/** A step on the way from a selected name to the proxy that carries the traffic. */
export interface SelectedProxyState {
  readonly proxyName: string
  /** Whether the name has been looked up among the groups. */
  readonly group: boolean
  /** The test URL of the last group that was followed. */
  readonly testUrl: string | null
}

/** Follows the selections of nested groups to a proxy. Stops at a group that it has already visited. */
export function getRealSelectedProxyState(
  state: SelectedProxyState,
  groups: readonly Group[],
  selectedMap: ReadonlyMap<string, string>,
): SelectedProxyState {
  if (!state.proxyName) return state
  let { proxyName, testUrl } = state
  const passed = new Set<string>()
  while (!passed.has(proxyName)) {
    passed.add(proxyName)
    const group = getGroup(groups, proxyName)
    const selected = group && getCurrentSelectedName(group, selectedMap.get(proxyName) ?? '')
    if (!selected) break
    proxyName = selected
    testUrl = group.testUrl
  }
  return { proxyName, group: true, testUrl }
}

export const computeRealSelectedProxyState = (
  proxyName: string,
  groups: readonly Group[],
  selectedMap: ReadonlyMap<string, string>,
): SelectedProxyState =>
  getRealSelectedProxyState({ proxyName, group: false, testUrl: null }, groups, selectedMap)
