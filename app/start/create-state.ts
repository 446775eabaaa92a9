import type { Device } from '../../device/device.ts'
import { accountAnswers } from '../account/answers.ts'
import { AppPath } from '../common/machine/app-path.ts'
import { Preferences } from '../common/machine/preferences.ts'
import { preparePasswords } from '../common/machine/stored-password.ts'
import { sameContent } from '../common/records/same-content.ts'
import { connectionAnswers } from '../connection/answers.ts'
import { Database } from '../database/database.ts'
import { navigationItems } from '../home/navigation.tsx'
import { optionAnswers } from '../options/answers.ts'
import { loadPlatformConfig, platformConfigProvider } from '../platform/config/load.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { queryProfiles } from '../profiles/profiles-table.ts'
import { Config } from '../settings/config.ts'
import { ensureControllerSecret } from '../settings/patch-clash-config.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { logsProvider } from '../state/logs.ts'
import { databaseProvider } from '../state/machine/database.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { isTelevisionProvider, versionProvider } from '../state/machine/facts.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { preferencesProvider } from '../state/machine/preferences.ts'
import { buildConfigOverrides } from '../state/settings.ts'
import { navigationItemsStateProvider } from '../state/view/navigation.ts'
import { BootGuard, bootDecisionProvider, bootGuardProvider } from './launch/crash-guard.ts'
import { Migration } from './migration/migration.ts'

/** Makes the state of the app from all that is stored. */
export async function createState(device: Device): Promise<StateContainer> {
  const { system } = device
  const [directories, packageInfo, { sdkLevel, isTelevision }] = await Promise.all([
    system.directories(),
    system.packageInfo(),
    system.deviceFacts(),
    preparePasswords(system),
  ])
  const appPath = new AppPath(directories)
  const preferences = new Preferences(device.preferences)
  const database = new Database(device.database)
  const [platformConfig, stored] = await Promise.all([
    loadPlatformConfig(device, appPath),
    new Migration(preferences, database, appPath, device.files).run(),
  ])

  const bootGuard = new BootGuard(preferences, system)
  const [decision, profiles] = await Promise.all([
    bootGuard.evaluate(stored.currentProfileId),
    database.get(queryProfiles()),
  ])
  const config: Config = {
    ...stored,
    ...(decision.recovery === 'clearProfile' && { currentProfileId: null }),
    patchClashConfig: ensureControllerSecret(stored.patchClashConfig),
  }
  if (!sameContent(config, stored)) await preferences.saveConfig(Config.toJson(config))

  const state = new StateContainer([
    override(deviceProvider, device),
    override(appPathProvider, appPath),
    override(packageInfoProvider, packageInfo),
    override(versionProvider, sdkLevel),
    override(isTelevisionProvider, isTelevision),
    override(platformConfigProvider, platformConfig),
    override(preferencesProvider, preferences),
    override(databaseProvider, database),
    override(bootGuardProvider, bootGuard),
    override(bootDecisionProvider, decision),
    ...connectionAnswers,
    ...accountAnswers,
    ...optionAnswers,
    override(navigationItemsStateProvider, navigationItems),
    ...buildConfigOverrides(config),
  ])
  state.read(logsProvider) // It follows the log from its first use on.
  state.notifier(profilesProvider).reorder(profiles)
  return state
}
