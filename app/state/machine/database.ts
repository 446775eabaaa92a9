import { Database } from '../../database/database.ts'
import { derive } from '../container/provide.ts'
import { deviceProvider } from './device.ts'

/** The app's only database connection, because lists follow only the changes that are made through the same one. */
export const databaseProvider = derive(({ read }) => new Database(read(deviceProvider).database), {
  keepAlive: true,
})
