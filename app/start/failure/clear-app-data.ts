import type { Device } from '../../../device/device.ts'
import { AppPath } from '../../common/machine/app-path.ts'

type Clear = (device: Device, appPath: AppPath) => Promise<void>

/**
 * What goes when a person clears the app's data, in this order. A room that keeps anything on the machine adds here how
 * it is removed: the app has to start afterwards as if it were new.
 */
const clearings: readonly Clear[] = [
  clearPreferences,
  ({ database }) => database.clear(),
  ({ files }, { profilesPath }) => files.remove(profilesPath),
  ({ files }, { scriptsDirPath }) => files.remove(scriptsDirPath),
  ({ files }, { providerCacheRootPath }) => files.remove(providerCacheRootPath),
  ({ files }, { downloadCachePath }) => files.remove(downloadCachePath),
  ({ files }, { configFilePath }) => files.remove(configFilePath),
  ({ files }, { acceptedPlatformConfigPath }) => files.remove(acceptedPlatformConfigPath),
  ({ files }, { platformDiscoveryPath }) => files.remove(platformDiscoveryPath),
  // They tell too how new the two above have to be.
  ({ keys }) => keys.clear(),
]

export async function clearAppData(device: Device): Promise<void> {
  const appPath = new AppPath(await device.system.directories())
  for (const clear of clearings) await clear(device, appPath)
}

async function clearPreferences({ preferences, files }: Device, appPath: AppPath): Promise<void> {
  try {
    await preferences.clear()
  } catch {
    // A store that can't be opened can't be cleared either: its file goes as a whole.
    await files.remove(appPath.sharedPreferencesPath)
  }
}
