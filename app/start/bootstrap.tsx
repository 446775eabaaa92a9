import type { ReactNode } from 'react'
import type { Device } from '../../device/device.ts'
import { accountUpkeepProvider } from '../account/account-upkeep.ts'
import { heartbeatProvider } from '../account/heartbeat.ts'
import { platformInviteStoreProvider } from '../account/platform-invite-store.ts'
import type { StateContainer } from '../state/container.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { androidManagerProvider } from './android-manager.ts'
import { appLocaleProvider, localeManagerProvider } from './app-locale.ts'
import { appStateManagerProvider } from './app-state-manager.ts'
import { Application } from './application.tsx'
import { automaticUpdatesProvider } from './automatic-updates.ts'
import { connectivityManagerProvider } from './connectivity-manager.ts'
import { coreEventsProvider } from './core-events.ts'
import { coreManagerProvider } from './core-manager.ts'
import { createState } from './create-state.ts'
import { launchProvider } from './launch.ts'
import { linkManagerProvider } from './link-manager.ts'
import { pageFactsProvider } from './page-facts.ts'
import { systemColorsProvider } from './system-colors.ts'
import { tileManagerProvider } from './tile-manager.ts'
import { vpnManagerProvider } from './vpn-manager.ts'

/** Follow what changes around the app and in it, for as long as its state lives. */
const managers = [
  pageFactsProvider,
  systemColorsProvider,
  localeManagerProvider,
  androidManagerProvider,
  tileManagerProvider,
  appStateManagerProvider,
  coreEventsProvider,
  coreManagerProvider,
  connectivityManagerProvider,
  vpnManagerProvider,
  heartbeatProvider,
  accountUpkeepProvider,
]

/** Everything that must be there before the first screen, step by step, and then that screen. */
export async function bootstrap(device: Device): Promise<ReactNode> {
  const state = await createState(device)
  for (const manager of managers) state.read(manager)
  await loadAppLocalizations(state.read(appLocaleProvider))
  void launch(state)
  return <Application state={state} />
}

/** Goes on while the first screen shows its steps. */
async function launch(state: StateContainer): Promise<void> {
  await state.notifier(launchProvider).attach()
  state.read(automaticUpdatesProvider)
  state.notifier(linkManagerProvider).initAppLinksListen({
    onLink: (link) => void state.notifier(platformInviteStoreProvider).capture(link),
  })
}
