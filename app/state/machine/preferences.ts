import { Preferences } from '../../common/machine/preferences.ts'
import { derive } from '../container/provide.ts'
import { deviceProvider } from './device.ts'

/** The one gateway of the app to what it keeps by key. */
export const preferencesProvider = derive(
  ({ read }) => new Preferences(read(deviceProvider).preferences),
  { keepAlive: true },
)
