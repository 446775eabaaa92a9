import { Preferences } from '../common/preferences.ts'
import { deviceProvider } from './device.ts'
import { derive } from './provide.ts'

/** The one gateway of the app to what it keeps by key. */
export const preferencesProvider = derive(
  ({ read }) => new Preferences(read(deviceProvider).preferences),
  { keepAlive: true },
)
