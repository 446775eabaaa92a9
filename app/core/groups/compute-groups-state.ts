import type { ProxiesSortType } from '../../settings/proxies-style-props.ts'
import type { ProxiesData } from '../bridge/method-params.ts'

/** The input for the list of groups. Plain data, which can be sent to a worker. */
export interface ComputeGroupsState {
  readonly proxiesData: ProxiesData
  readonly sortType: ProxiesSortType
  readonly delayMap: DelayMap
  /** The selected proxy of each group. */
  readonly selectedMap: ReadonlyMap<string, string>
  /** The test URL for groups that have none of their own. */
  readonly defaultTestUrl: string
}

/** The latest delay by test URL and then by proxy name; null while there is none. */
export type DelayMap = ReadonlyMap<string, ReadonlyMap<string, number | null>>
