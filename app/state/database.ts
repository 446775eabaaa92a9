import { Database } from '../database/database.ts'
import { deviceProvider } from './device.ts'
import { derive } from './provide.ts'

/** The one connection of the app: its lists hear of the changes that are made through it. */
export const databaseProvider = derive(({ read }) => new Database(read(deviceProvider).database), {
  keepAlive: true,
})
