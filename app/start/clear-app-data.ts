import type { Device } from '../../device/device.ts'
import { AppPath } from '../common/app-path.ts'

/** Removes the person's settings, database and profiles. */
export async function clearAppData({
  system,
  preferences,
  files,
  database,
}: Device): Promise<void> {
  const appPath = new AppPath(await system.directories())
  try {
    await preferences.clear()
  } catch {
    // A store that can't be opened can't be cleared either: its file goes as a whole.
    await files.remove(appPath.sharedPreferencesPath)
  }
  await database.clear()
  await files.remove(appPath.profilesPath)
}
