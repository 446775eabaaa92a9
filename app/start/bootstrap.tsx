import type { ReactNode } from 'react'
import { heartbeatProvider } from '../account/session/heartbeat.ts'
import { accountUpkeepProvider } from '../account/session/upkeep.ts'
import { platformInviteStoreProvider } from '../account/sign-in/invite-store.ts'
import { runAfterFrame } from '../common/tasks/run-after-frame.ts'
import { withTimeout } from '../common/tasks/with-timeout.ts'
import { fetchPagesWhenIdle } from '../elements/pages/lazy-page.tsx'
import type { StateContainer } from '../state/container/container.ts'
import { initProvider } from '../state/global-state.ts'
import { loadAppLocalizations } from '../texts/app-localizations.ts'
import { Application } from './application.tsx'
import { createState } from './create-state.ts'
import { fetchLaterFonts } from './fetch-fonts.ts'
import { automaticUpdatesProvider } from './launch/automatic-updates.ts'
import { launchProvider } from './launch/launch.ts'
import { androidManagerProvider } from './managers/android-manager.ts'
import { appStateManagerProvider } from './managers/app-state-manager.ts'
import { connectivityManagerProvider } from './managers/connectivity-manager.ts'
import { coreEventsProvider } from './managers/core-events.ts'
import { coreManagerProvider } from './managers/core-manager.ts'
import { linkManagerProvider } from './managers/link-manager.ts'
import { appLocaleProvider, localeManagerProvider } from './managers/locale-manager.ts'
import { pageFactsProvider } from './managers/page-facts.ts'
import { systemColorsProvider } from './managers/system-colors.ts'
import { tileManagerProvider } from './managers/tile-manager.ts'
import { vpnManagerProvider } from './managers/vpn-manager.ts'
import type { Stored } from './stored.ts'

/** Providers that follow changes in the app, the page and the device. They run as long as the state exists. */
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

/** Prepares everything that the first screen needs, and returns that screen. */
export async function bootstrap(stored: Stored): Promise<ReactNode> {
  const state = createState(stored)
  for (const manager of managers) state.read(manager)
  await loadAppLocalizations(state.read(appLocaleProvider))
  const firstFrame = Promise.withResolvers<void>()
  void launch(state, firstFrame.promise)
  await quickLaunch(state)
  runAfterFrame(firstFrame.resolve)
  return <Application state={state} />
}

/** Waits up to 250 ms for the launch, since showing the launch screen would delay a quick one. */
async function quickLaunch(state: StateContainer): Promise<void> {
  const { promise: over, resolve } = Promise.withResolvers<unknown>()
  const stopListening = state.listen(initProvider, resolve)
  await withTimeout(over, () => {}, 250)
  stopListening()
}

/** Runs the launch, while the first screen shows its steps. */
async function launch(state: StateContainer, firstFrame: Promise<void>): Promise<void> {
  await state.notifier(launchProvider).attach(firstFrame)
  state.read(automaticUpdatesProvider)
  state.notifier(linkManagerProvider).initAppLinksListen({
    onLink: (link) => void state.notifier(platformInviteStoreProvider).capture(link),
  })
  // After this delay, the first screen's opening transition has ended.
  setTimeout(() => {
    fetchLaterFonts()
    void fetchPagesWhenIdle()
  }, 300)
}
