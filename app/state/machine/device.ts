import type { Device } from '../../../device/device.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import { derive } from '../container/provide.ts'

/** Given when the container is made. */
export const deviceProvider = derive((): Device => {
  throw new Error('The state was made without a device')
})

/** Given when the container is made. */
export const appPathProvider = derive((): AppPath => {
  throw new Error('The state was made without paths')
})
