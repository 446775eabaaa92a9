import { boolean, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { SetupParams } from './setup-params.ts'
import { VpnOptions } from './vpn-options.ts'

/** What the VPN service needs while the app may be closed. */
export const SharedState = record(
  {
    /** Null when the app sends them to the core itself. */
    setupParams: SetupParams.orNull,
    /** Null until the options are known. */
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
