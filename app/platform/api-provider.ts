/*
 * Wires the API client and the data about this installation to the device and the configuration.
 * The sign-in fields build on the installation's identity, which is loaded separately.
 */
import { derive, load } from '../state/container/provide.ts'
import { appProvider } from '../state/machine/app-plugin.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { PlatformApi } from './api.ts'
import { platformConfigProvider } from './config/load.ts'
import { platformDeviceProfile } from './device-profile.ts'
import { PlatformDiscovery } from './discovery/discovery.ts'
import { installationFields, loadPlatformInstallation } from './installation.ts'

/** The API client of the commercial service. */
export const platformApiProvider = derive(
  ({ read, onDispose }) => {
    const device = read(deviceProvider)
    const config = read(platformConfigProvider)
    // Sources or keys alone are enough to create the discovery; with neither, the client gets
    // none.
    const isPublished = config.discoverySources.length > 0 || config.discoveryKeys.size > 0
    const discovery = isPublished
      ? new PlatformDiscovery(device, read(appPathProvider), config)
      : undefined
    const api = new PlatformApi(device, config, discovery)
    // The client is closed before the discovery that it was given.
    onDispose(() => {
      api.close()
      discovery?.close()
    })
    return api
  },
  { keepAlive: true },
)

/** The identity of this installation. After a failure, the next use loads it again. */
export const platformInstallationProvider = load(({ read }) =>
  loadPlatformInstallation(read(deviceProvider).keys, read(appProvider)),
)

/** The fields about this installation that every sign-in sends. */
export const platformInstallationFieldsProvider = load(async ({ read, ready }) => {
  const { system } = read(deviceProvider)
  const profile = platformDeviceProfile(await system.deviceFacts(), read(packageInfoProvider))
  // Waits for the identity, so if loading that fails, these fields fail as well.
  return installationFields(await ready(platformInstallationProvider), profile)
})
