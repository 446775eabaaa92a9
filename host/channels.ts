/*
 * Connects the named channels that a page calls with the VPN service, the list of installed apps
 * and the Wi-Fi name. A call is looked up in one table by channel and method, and its untyped
 * argument is converted there. Events take the opposite way: the service and the apps emit them
 * under their channel's name, and `follow` passes them on until its signal aborts.
 */
import { EventEmitter } from 'node:events'
import {
  appChannel,
  type ChannelEvent,
  type Channels,
  coreChannel,
  serviceChannel,
  wifiChannel,
} from '../device/channels.ts'
import { DeviceError } from '../device/device-error.ts'
import { createInstalledApps } from './apps/installed.ts'
import { readWifiName } from './desktop/wifi-name.ts'
import { untilAborted } from './until-aborted.ts'
import { VpnService } from './vpn-service.ts'

export interface ChannelsOptions {
  /** The app's home directory, which contains the core's files. */
  home: string
  /** The directory with copies of other apps' icons, from which the page reads them. */
  iconCache: string
  cleanUp: AsyncDisposableStack
}

export function createChannels({ home, iconCache, cleanUp }: ChannelsOptions): Channels {
  // Nothing is stored: an event that is emitted while nobody follows its channel is lost.
  const events = new EventEmitter<Record<string, [ChannelEvent]>>()
  const service = new VpnService(home, (event) => events.emit(serviceChannel, event))
  // The stack is unwound in reverse order, so the apps are disposed of first and the service shuts
  // down after them.
  cleanUp.defer(async () => {
    await service.shutdown()
  })
  const apps = cleanUp.use(
    createInstalledApps(iconCache, () => events.emit(appChannel, { method: 'packagesChanged' })),
  )
  const served = new Map<string, (argument: unknown) => unknown>([
    [nameOf(coreChannel, 'invoke'), (call) => service.invoke(String(call))],
    [nameOf(serviceChannel, 'init'), () => service.init()],
    [nameOf(serviceChannel, 'start'), (generation) => service.start(Number(generation))],
    [nameOf(serviceChannel, 'stop'), (generation) => service.stop(Number(generation))],
    [nameOf(serviceChannel, 'getRunTime'), () => service.startedAt],
    [nameOf(serviceChannel, 'syncState'), (state) => service.syncState(String(state))],
    [nameOf(serviceChannel, 'onPageGone'), (calls) => service.onPageGone(String(calls))],
    [nameOf(serviceChannel, 'shutdown'), () => service.shutdown()],
    [nameOf(appChannel, 'getPackages'), () => apps.getPackages()],
    [
      nameOf(appChannel, 'getPackageIcon'),
      (app) => apps.getPackageIcon((app as { packageName: string }).packageName),
    ],
    [nameOf(appChannel, 'getChinaPackageNames'), () => null],
    [nameOf(wifiChannel, 'getSsid'), readWifiName],
    // On a desktop, these need no permission.
    [nameOf(wifiChannel, 'checkPermission'), () => 'granted'],
    [nameOf(appChannel, 'isInstalledAppsPermissionGranted'), () => true],
  ])
  return {
    // The empty method leaves the space at the end, so a channel `app` wouldn't match the methods
    // of a channel `apps`.
    has: async (channel) => [...served.keys()].some((name) => name.startsWith(nameOf(channel, ''))),
    async call(channel, method, argument) {
      const serve = served.get(nameOf(channel, method))
      if (serve) return await serve(argument)
      throw new DeviceError('platform', `This machine has no "${method}" on "${channel}".`, {
        code: 'missing',
      })
    },
    async follow(channel, onEvent, signal) {
      signal.throwIfAborted()
      // Listening starts before the service hears of the page, so the page gets even the events
      // that this causes.
      events.on(channel, onEvent)
      // A page follows the service channel until it is closed or lost.
      const isPage = channel === serviceChannel
      if (isPage) service.pageIsThere()
      // The abort rejects, and the rejection reaches the caller after the clean-up. Each page that
      // was announced is thus also reported as gone, and by then it no longer receives events.
      await untilAborted(signal).finally(() => {
        events.off(channel, onEvent)
        if (isPage) service.pageIsGone()
      })
    },
  }
}

const nameOf = (channel: string, method: string) => `${channel} ${method}`
