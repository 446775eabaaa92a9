import type { ReactNode } from 'react'
import type { Device } from '../../device/device.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { androidManagerProvider } from './android-manager.ts'
import { appLocaleProvider, localeManagerProvider } from './app-locale.ts'
import { appStateManagerProvider } from './app-state-manager.ts'
import { Application } from './application.tsx'
import { coreEventsProvider } from './core-events.ts'
import { coreManagerProvider } from './core-manager.ts'
import { createState } from './create-state.ts'
import { pageFactsProvider } from './page-facts.ts'
import { tileManagerProvider } from './tile-manager.ts'
import { vpnManagerProvider } from './vpn-manager.ts'

/** Follow what changes around the app and in it, for as long as its state lives. */
const managers = [
  pageFactsProvider,
  localeManagerProvider,
  androidManagerProvider,
  tileManagerProvider,
  appStateManagerProvider,
  coreEventsProvider,
  coreManagerProvider,
  vpnManagerProvider,
]

/** Everything that must be there before the first screen, step by step, and then that screen. */
export async function bootstrap(device: Device): Promise<ReactNode> {
  await device.preferences.open()
  const state = await createState(device)
  for (const manager of managers) state.read(manager)
  await loadAppLocalizations(state.read(appLocaleProvider))
  return <Application state={state} />
}
