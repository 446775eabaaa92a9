import type { JsonObject } from '../common/json.ts'
import type { ProxiesSortType } from '../settings/proxies-style-props.ts'

/** The core's proxies and groups. */
export interface ProxiesData {
  /** Definitions by name. */
  readonly proxies: ReadonlyMap<string, JsonObject>
  /** All names in the core's order. */
  readonly all: readonly string[]
}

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
