import type { Device } from '../../../device/device.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import { derive } from '../container/provide.ts'

/** Overridden when the container is created. */
export const deviceProvider = derive((): Device => {
  throw new Error('The state was made without a device')
})

/** Overridden when the container is created. */
export const appPathProvider = derive((): AppPath => {
  throw new Error('The state was made without paths')
})
