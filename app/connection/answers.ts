import { connectionControlProvider } from '../state/connection.ts'
import { override } from '../state/container/container.ts'
import { derive } from '../state/container/provide.ts'
import { coreCarriesTrafficProvider } from '../state/machine/http-client.ts'
import { runningVpnOptionsProvider } from './run-time.ts'
import { setupActionProvider } from './setup/setup-action.ts'

/** Overrides for the providers that earlier rooms declare. */
export const connectionAnswers = [
  override(
    connectionControlProvider,
    derive(({ notifier }) => notifier(setupActionProvider)),
  ),
  // A connection that is still starting carries no traffic yet.
  override(
    coreCarriesTrafficProvider,
    derive(({ watch }) => watch(runningVpnOptionsProvider) !== null),
  ),
]
