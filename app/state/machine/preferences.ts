import { Preferences } from '../../common/machine/preferences.ts'
import { derive } from '../container/provide.ts'
import { deviceProvider } from './device.ts'

/** The app's key-value store. */
export const preferencesProvider = derive(
  ({ read }) => new Preferences(read(deviceProvider).preferences),
  { keepAlive: true },
)
