/*
 * Turns what was read from the device into a running state container. Everything in stored has
 * been loaded beforehand, so this step is synchronous and providers find their values from the
 * first read. The feature areas add their own overrides, which lets the state code use them
 * without importing them. The container has to exist before the logs and the profiles can be set
 * up through it, and the caller has to dispose of it.
 */
import { accountAnswers } from '../account/answers.ts'
import { connectionAnswers } from '../connection/answers.ts'
import { navigationItems } from '../home/navigation.tsx'
import { optionAnswers } from '../options/answers.ts'
import { platformConfigProvider } from '../platform/config/load.ts'
import { profilesProvider } from '../profiles/profiles.ts'
import { override, StateContainer } from '../state/container/container.ts'
import { logsProvider } from '../state/logs.ts'
import { databaseProvider } from '../state/machine/database.ts'
import { appPathProvider, deviceProvider } from '../state/machine/device.ts'
import { isTelevisionProvider, versionProvider } from '../state/machine/facts.ts'
import { packageInfoProvider } from '../state/machine/package-info.ts'
import { preferencesProvider } from '../state/machine/preferences.ts'
import { buildConfigOverrides } from '../state/settings.ts'
import { navigationItemsStateProvider } from '../state/view/navigation.ts'
import { bootDecisionProvider, bootGuardProvider } from './launch/crash-guard.ts'
import type { Stored } from './stored.ts'

/** Creates the app's state container from the stored data. */
export function createState(stored: Stored): StateContainer {
  const state = new StateContainer([
    override(deviceProvider, stored.device),
    override(appPathProvider, stored.appPath),
    override(packageInfoProvider, stored.packageInfo),
    override(versionProvider, stored.facts.sdkLevel),
    override(isTelevisionProvider, stored.facts.isTelevision),
    override(platformConfigProvider, stored.platformConfig),
    override(preferencesProvider, stored.preferences),
    override(databaseProvider, stored.database),
    override(bootGuardProvider, stored.bootGuard),
    override(bootDecisionProvider, stored.decision),
    ...connectionAnswers,
    ...accountAnswers,
    ...optionAnswers,
    override(navigationItemsStateProvider, navigationItems),
    ...buildConfigOverrides(stored.config),
  ])
  // Comes before the profiles are handed over, so anything logged by that step is collected too.
  state.read(logsProvider) // Collects log entries from its first use on.
  // Profiles go through their notifier instead of an override, because ones without an order are
  // numbered and saved here.
  state.notifier(profilesProvider).reorder(stored.profiles)
  return state
}
