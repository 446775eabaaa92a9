import { wifiChannel } from '../../../device/channels.ts'
import type { ConnectionKind } from '../../../device/network.ts'
import { commonPrint, logFailure } from '../../common/log/log.ts'
import { followMachine } from '../../common/machine/follow-machine.ts'
import { currentSSIDProvider, locationPermissionsProvider } from '../../connection/wifi.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { safeModeProvider } from '../../state/global-state.ts'
import { deviceProvider } from '../../state/machine/device.ts'
import { routeTrackerProvider } from '../../state/machine/route-tracker.ts'
import { excludeSSIDsProvider } from '../../state/settings.ts'
import { systemActionProvider } from '../system-action.ts'

/** Follows the type of the network connection and, if needed, the name of the Wi-Fi network. */
export class ConnectivityManager extends Notifier<void> {
  #hasWifi = false
  #hasVpn = false
  #requests = 0

  protected override build(): void {
    const { network } = this.read(deviceProvider)
    const take = (kinds: readonly ConnectionKind[]) => this.#take(kinds)
    this.onDispose(followMachine('the network', (signal) => network.follow(take, signal)))
    this.listen(wifiNameUseProvider, () => void this.#updateWifiName())
  }

  #take(kinds: readonly ConnectionKind[]): void {
    this.#hasWifi = kinds.includes('wifi')
    void this.#updateWifiName()
    commonPrint.log(`connectivityChanged [${kinds.join(', ')}]`)
    void this.notifier(systemActionProvider).updateLocalIp()
    const hasVpn = kinds.includes('vpn')
    // When the app's own VPN starts or stops, the network is still the same.
    if (hasVpn === this.#hasVpn) this.notifier(routeTrackerProvider).bumpHostEpoch()
    this.#hasVpn = hasVpn
  }

  /** Reads the name. The answer to an outdated request is ignored, since it may name the previous network. */
  async #updateWifiName(): Promise<void> {
    const request = ++this.#requests
    const name = await this.#readWifiName()
    if (request !== this.#requests || !this.mounted) return
    this.notifier(currentSSIDProvider).set(name)
    if (name !== null) commonPrint.log(`Wi-fi SSID: ${name}`)
  }

  async #readWifiName(): Promise<string | null> {
    const isNeeded = this.#hasWifi && this.read(wifiNameUseProvider).isWanted
    if (!isNeeded || this.read(safeModeProvider)) return null
    try {
      const name = await this.read(deviceProvider).channels.call(wifiChannel, 'getSsid')
      return (name as string | undefined) ?? null
    } catch (error) {
      logFailure('Unable to read the Wi-Fi SSID', error)
      return null
    }
  }
}

/** Whether the Wi-Fi name is needed and may be read. When this changes, the name is read again. */
const wifiNameUseProvider = derive(({ watch }) => ({
  isWanted: watch(excludeSSIDsProvider).length > 0,
  isAllowed: watch(locationPermissionsProvider) === 'granted',
}))

export const connectivityManagerProvider = provide(ConnectivityManager)
