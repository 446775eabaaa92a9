/**
 * What the platform offers by name: the proxy core, the VPN service, the Wi-Fi name and others.
 *
 * A desktop machine serves the first four that are named here; phones have more.
 */
export interface Channels {
  /** Whether this machine has the channel. */
  has(channel: string): Promise<boolean>
  /** Fails with the code "missing" when this machine has no such channel or method. */
  call(channel: string, method: string, argument?: unknown): Promise<unknown>
  /** Passes on the channel's events, until the signal is aborted. */
  follow(
    channel: string,
    onEvent: (event: ChannelEvent) => void,
    signal: AbortSignal,
  ): Promise<void>
}

export interface ChannelEvent {
  method: string
  argument?: unknown
}

/** Method "invoke", with a `CoreCall` as JSON text; it returns a `CoreAnswer` as JSON text. */
export const coreChannel = 'net.velora.client/core'
/**
 * Starts and stops the core and the connection, see `VpnService`; sends the core's events. A page follows it for as long
 * as it lives: when that ends, the host makes the calls of the core that the page has left with "onPageGone".
 */
export const serviceChannel = 'net.velora.client/service'
/**
 * The installed apps: "getPackages" and "getChinaPackageNames" return a list as JSON text, "getPackageIcon" the path of
 * a picture for a "packageName"; null where the machine doesn't know. Phones have more methods, see the app's `App`.
 */
export const appChannel = 'net.velora.client/app'
/**
 * Method "getSsid" returns the name of the Wi-Fi network in use, if any. "checkPermission" returns whether the app may
 * know it, and "requestPermission" asks the person: "granted", "denied" or "permanentlyDenied".
 */
export const wifiChannel = 'wifi_ssid'
/**
 * Only phones have it. Method "authorize", with a "request_id", "server_client_id" and "nonce", lets the person choose
 * a Google account and returns its credential, or fails with the code "cancelled". "cancel" ends the request of that
 * id.
 */
export const googleChannel = 'network.torvane/google-auth'
