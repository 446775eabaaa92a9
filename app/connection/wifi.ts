import { wifiChannel } from '../../device/channels.ts'
import { compactError } from '../common/log/compact-error.ts'
import { commonPrint } from '../common/log/log.ts'
import { Notifier } from '../state/container/notifier.ts'
import { derive, hold, provide } from '../state/container/provide.ts'
import { safeModeProvider } from '../state/global-state.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { excludeSSIDsProvider } from '../state/settings.ts'

/** The name of the current Wi-Fi network; null without one, and while it isn't needed. */
export const currentSSIDProvider = hold<string | null>(null)

/** Whether the connection is paused, because the current Wi-Fi network is excluded. */
export const suspendProvider = derive(({ watch }) => {
  const ssid = watch(currentSSIDProvider)
  return ssid !== null && watch(excludeSSIDsProvider).includes(ssid)
})

/** Whether the app may read the name of the Wi-Fi network, for which some devices require a permission. */
export type WifiSsidPermission = 'granted' | 'denied' | 'permanentlyDenied'

export class LocationPermissions extends Notifier<WifiSsidPermission> {
  #hasAsked = false

  protected override build(): WifiSsidPermission {
    return 'denied'
  }

  /** Checks the permission, and requests it once if the name is needed. */
  async refresh(): Promise<void> {
    if (this.read(safeModeProvider)) return
    const { channels } = this.read(deviceProvider)
    const ask = (method: string) =>
      channels.call(wifiChannel, method) as Promise<WifiSsidPermission>
    try {
      this.state = await ask('checkPermission')
      const isNeeded = this.read(excludeSSIDsProvider).length > 0
      if (this.state !== 'denied' || !isNeeded || this.#hasAsked) return
      this.#hasAsked = true
      this.state = await ask('requestPermission')
    } catch (error) {
      commonPrint.log(`checkPermission error ${compactError(error)}`, 'warning')
    }
  }
}

export const locationPermissionsProvider = provide(LocationPermissions)
