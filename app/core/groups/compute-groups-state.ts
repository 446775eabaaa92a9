import type { ProxiesSortType } from '../../settings/proxies-style-props.ts'
import type { ProxiesData } from '../bridge/method-params.ts'

/** What the groups to show are made from. Plain, so that a worker can make them. */
export interface ComputeGroupsState {
  readonly proxiesData: ProxiesData
  readonly sortType: ProxiesSortType
  readonly delayMap: DelayMap
  /** The selected proxy of each group. */
  readonly selectedMap: ReadonlyMap<string, string>
  /** For groups that have none of their own. */
  readonly defaultTestUrl: string
}

/** Test address, then proxy, to the latest delay; null while there is none. */
export type DelayMap = ReadonlyMap<string, ReadonlyMap<string, number | null>>
