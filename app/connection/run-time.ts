import type { VpnOptions } from '../core/vpn-options.ts'
import { derive, hold } from '../state/provide.ts'

/** Milliseconds since the connection was started; null while it is stopped. */
export const runTimeProvider = hold<number | null>(null)

/** Whether the connection is on, or being switched on. */
export const isStartProvider = derive(({ watch }) => watch(runTimeProvider) !== null)

/** What the running connection was started with; null while there is none. */
export const runningVpnOptionsProvider = hold<VpnOptions | null>(null)

/** Whether the app may take over all traffic of the device; "none" until it was asked for. */
export type TunAuthorizationState = 'none' | 'authorized' | 'unauthorized'

export const authorizedTunEnableProvider = hold<TunAuthorizationState>('none')
