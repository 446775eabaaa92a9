import type { ProviderState } from '../../device/core-protocol.ts'
import { FixedList } from '../common/fixed-list.ts'
import type { DelayMap } from '../core/compute-groups-state.ts'
import type { Group } from '../core/group.ts'
import type { Log } from '../core/log.ts'
import type { Package } from '../core/package.ts'
import type { TrackerInfo } from '../core/tracker-info.ts'
import { Traffic } from '../core/traffic.ts'
import type { PageLabel } from './navigation.ts'

/** What is true of the app only while it runs. */
export interface AppState {
  /** Whether all steps of the launch are done. */
  readonly isInit: boolean
  readonly pageLabel: PageLabel
  readonly packages: readonly Package[]
  /** Rises when lists that are sorted by delay have to be sorted again. */
  readonly sortNum: number
  readonly viewSize: { readonly width: number; readonly height: number }
  /** Of the bar at the side. */
  readonly sideWidth: number
  readonly delayMap: DelayMap
  readonly groups: readonly Group[]
  /** Of the system. */
  readonly brightness: Brightness
  /** Milliseconds since the connection was started; null while it is stopped. */
  readonly runTime: number | null
  /** The core's own proxy and rule providers. */
  readonly providers: readonly ProviderState[]
  readonly localIp: string | null
  readonly requests: FixedList<TrackerInfo>
  /** Of the system. */
  readonly version: number
  readonly logs: FixedList<Log>
  readonly traffics: FixedList<Traffic>
  readonly totalTraffic: Traffic
  readonly authorizedTunEnable: TunAuthorizationState
  readonly coreStatus: CoreStatus
}

export type Brightness = 'light' | 'dark'
export type CoreStatus = 'connecting' | 'connected' | 'disconnected'
/** Whether the app may take over all traffic of the device; "none" until it was asked for. */
export type TunAuthorizationState = 'none' | 'authorized' | 'unauthorized'

/** What the app starts with on a system. */
export const startingAppState = (system: Pick<AppState, 'brightness' | 'version'>): AppState => ({
  ...system,
  isInit: false,
  pageLabel: 'dashboard',
  packages: [],
  sortNum: 0,
  viewSize: { width: 0, height: 0 },
  sideWidth: 0,
  delayMap: new Map(),
  groups: [],
  runTime: null,
  providers: [],
  localIp: null,
  requests: new FixedList(2000),
  logs: new FixedList(5000),
  traffics: new FixedList(30),
  totalTraffic: Traffic.defaults,
  authorizedTunEnable: 'none',
  coreStatus: 'connecting',
})
