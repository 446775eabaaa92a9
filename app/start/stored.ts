/*
 * Gathers what the app needs from the device before its start: facts about the system, the
 * migrated settings, the profiles and the decision of the crash guard. Work that doesn't depend on
 * another step runs side by side; the migration comes after the preparation of the preferences,
 * and the guard's decision after the migration.
 */
import type { Device } from '../../device/device.ts'
import { AppPath } from '../common/machine/app-path.ts'
import { Preferences } from '../common/machine/preferences.ts'
import { preparePasswords } from '../common/machine/stored-password.ts'
import { sameContent } from '../common/records/same-content.ts'
import { Database } from '../database/database.ts'
import { loadPlatformConfig } from '../platform/config/load.ts'
import { queryProfiles } from '../profiles/profiles-table.ts'
import { Config } from '../settings/config.ts'
import { ensureControllerSecret } from '../settings/patch-clash-config.ts'
import { BootGuard } from './launch/crash-guard.ts'
import { Migration } from './migration/migration.ts'

export type Stored = Awaited<ReturnType<typeof readStored>>

/** Reads and migrates the stored data. The crash guard counts the launch as started from here on. */
export async function readStored(device: Device) {
  const { system } = device
  const preferences = new Preferences(device.preferences)
  const [directories, packageInfo, facts] = await Promise.all([
    system.directories(),
    system.packageInfo(),
    system.deviceFacts(),
    preparePasswords(system),
    preferences.isInit(),
  ])
  const appPath = new AppPath(directories)
  const database = new Database(device.database)
  const migrating = new Migration(preferences, database, appPath, device.files).run()
  // The profiles are queried only after the migration, which is given the same database; the
  // platform configuration loads meanwhile.
  const [platformConfig, stored, profiles] = await Promise.all([
    loadPlatformConfig(device, appPath),
    migrating,
    migrating.then(() => database.get(queryProfiles())),
  ])

  const bootGuard = new BootGuard(preferences, system)
  const decision = await bootGuard.evaluate(stored.currentProfileId)
  // With the recovery `clearProfile`, null replaces the stored profile id, because it is spread
  // after `stored`.
  const config: Config = {
    ...stored,
    ...(decision.recovery === 'clearProfile' && { currentProfileId: null }),
    patchClashConfig: ensureControllerSecret(stored.patchClashConfig),
  }
  // Writes only if the recovery or the controller secret changed something.
  if (!sameContent(config, stored)) await preferences.saveConfig(Config.toJson(config))
  return {
    device,
    appPath,
    packageInfo,
    facts,
    platformConfig,
    preferences,
    database,
    bootGuard,
    decision,
    config,
    profiles,
  }
}
