import type { Device } from '../../../device/device.ts'
import { AppPath } from '../../common/machine/app-path.ts'

type Clear = (device: Device, appPath: AppPath) => Promise<void>

/**
 * Everything that is deleted when a person clears the app's data, in this order. Add all new stored data here, because
 * the app has to start like a new one afterwards.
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
  // Last, because the keys also contain the rollback protection for the two documents above.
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
    // Preferences that can't be opened can't be cleared, so the whole file is deleted.
    await files.remove(appPath.sharedPreferencesPath)
  }
}
