import { derive } from '../state/provide.ts'
import { isStartProvider } from './run-time.ts'
import { suspendProvider } from './wifi.ts'

/** Answers `coreCarriesTrafficProvider`. */
export const connectionCarriesTrafficProvider = derive(
  ({ watch }) => watch(isStartProvider) && !watch(suspendProvider),
)
