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

/** Follows how the machine is connected, and to which Wi-Fi network where that matters. */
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
    // The app's own VPN is no other network.
    if (hasVpn === this.#hasVpn) this.notifier(routeTrackerProvider).bumpHostEpoch()
    this.#hasVpn = hasVpn
  }

  /** The latest request wins: an earlier name may be that of the network before. */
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

/** A change of it is a reason to look for the name again. */
const wifiNameUseProvider = derive(({ watch }) => ({
  isWanted: watch(excludeSSIDsProvider).length > 0,
  isAllowed: watch(locationPermissionsProvider) === 'granted',
}))

export const connectivityManagerProvider = provide(ConnectivityManager)
