import { derive } from '../state/provide.ts'
import { runningVpnOptionsProvider } from './run-time.ts'

/** Answers `coreCarriesTrafficProvider`. A connection that is still being started carries nothing yet. */
export const connectionCarriesTrafficProvider = derive(
  ({ watch }) => watch(runningVpnOptionsProvider) !== null,
)
