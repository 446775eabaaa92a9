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
  clearFolders,
  ({ files }, { configFilePath }) => files.remove(configFilePath),
  ({ files }, { acceptedPlatformConfigPath }) => files.remove(acceptedPlatformConfigPath),
  // Last, because the keys also contain the rollback protection for the platform's two documents.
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

/** Removes files by the names that the app gives them, and a folder only once it is empty: a person may use it too. */
async function clearFolders({ files }: Device, appPath: AppPath): Promise<void> {
  const hashed = /^[\da-f]{32}\b/
  // Our names begin with an id, which is longer than a date in a person's own name. It is negative if the clock was
  // years behind.
  const folders: [path: string, names: RegExp][] = [
    [appPath.profilesPath, /^(providers$|-?\d{10,}\.yaml\b)/],
    [appPath.scriptsDirPath, /^-?\d{10,}\.js\b/],
    [appPath.ruleProviderCacheDirPath, hashed],
    [appPath.providerCacheRootPath, hashed],
    [appPath.downloadCachePath, hashed],
    [appPath.platformDiscoveryPath, /^platform-discovery-/],
  ]
  for (const [folder, names] of folders) {
    const present = await files.list(folder)
    const ours = present.filter((name) => names.test(name))
    for (const name of ours) await files.remove(`${folder}/${name}`)
    if (ours.length === present.length) await files.remove(folder)
  }
}
