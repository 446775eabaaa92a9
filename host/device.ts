import type { Device } from '../device/device.ts'

export interface DeviceOptions {
  /** Where everything is kept; made when missing, and readable by its user only. */
  dataFolder: string
  /** What the app is told as its command line. A file named there may be read. */
  commandLine?: string[]
}

/** The machine as the app sees it, served by this process. */
export function createDevice(_options: DeviceOptions): Device {
  throw new Error('Not there yet')
}
