import type { VpnOptions } from '../core/bridge/vpn-options.ts'
import { startTimeProvider } from '../state/connection.ts'
import { Notifier } from '../state/container/notifier.ts'
import { hold, provide } from '../state/container/provide.ts'
import { appVisibleProvider } from '../state/global-state.ts'

/** Milliseconds since the connection was started; null while it is stopped. Updates only while the app is visible. */
class RunTime extends Notifier<number | null> {
  protected override build(): number | null {
    const started = this.watch(startTimeProvider)
    if (started === null) return null
    const elapsed = () => performance.now() - started
    if (this.watch(appVisibleProvider)) {
      const clock = setInterval(() => {
        this.state = elapsed()
      }, 1000)
      this.onDispose(() => clearInterval(clock))
    }
    return elapsed()
  }
}

export const runTimeProvider = provide(RunTime, { keepAlive: false })

/** The options with which the running connection was started; null without a connection. */
export const runningVpnOptionsProvider = hold<VpnOptions | null>(null)

/** Whether the app may use a TUN device for all traffic; "none" until it has asked for that. */
export type TunAuthorizationState = 'none' | 'authorized' | 'unauthorized'

export const authorizedTunEnableProvider = hold<TunAuthorizationState>('none')
