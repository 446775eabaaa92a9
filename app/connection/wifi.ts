import { derive, hold } from '../state/provide.ts'
import { excludeSSIDsProvider } from '../state/settings.ts'

/** The name of the Wi-Fi network in use; null without one, or while nobody needs to know. */
export const currentSSIDProvider = hold<string | null>(null)

/** Whether the connection pauses, because the person wants none in this network. */
export const suspendProvider = derive(({ watch }) => {
  const ssid = watch(currentSSIDProvider)
  return ssid !== null && watch(excludeSSIDsProvider).includes(ssid)
})

/** Whether the app may read the name of the network. Some machines ask the person. */
export type WifiSsidPermission = 'granted' | 'denied' | 'permanentlyDenied'

export const locationPermissionsProvider = hold<WifiSsidPermission>('granted')
