import { Database } from '../../database/database.ts'
import { derive } from '../container/provide.ts'
import { deviceProvider } from './device.ts'

/** The one connection of the app: its lists hear of the changes that are made through it. */
export const databaseProvider = derive(({ read }) => new Database(read(deviceProvider).database), {
  keepAlive: true,
})
