import { boolean, string, type ValueOf } from '../common/kind.ts'
import { record } from '../common/record.ts'
import { SetupParams } from './setup-params.ts'
import { VpnOptions } from './vpn-options.ts'

/** What the VPN service has to know while the app may be closed. */
export const SharedState = record(
  {
    /** Null when the core is told by itself. */
    setupParams: SetupParams.orNull,
    /** Null while they are being worked out. */
    vpnOptions: VpnOptions.orNull,
    stopTip: string,
    startTip: string,
    localNetworkTip: string,
    currentProfileName: string,
    stopText: string,
    onlyStatisticsProxy: boolean,
    showStopAction: boolean,
  },
  { optional: ['setupParams'] },
)
export interface SharedState extends ValueOf<typeof SharedState> {}

/** All that it takes from the current profile. While this stays the same, the service has nothing new to learn. */
export interface CurrentProfileSelectorState {
  readonly label: string
  /** The selected proxy of each group. */
  readonly selectedMap: ReadonlyMap<string, string>
}
