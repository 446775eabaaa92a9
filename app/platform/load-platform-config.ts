import type { Device } from '../../device/device.ts'
import type { AppPath } from '../common/app-path.ts'
import { derive } from '../state/provide.ts'
import { builtInConfig } from './built-in-config.ts'
import type { PlatformConfig } from './platform-config.ts'
import { platformConfigArgument } from './platform-config-argument.ts'
import { PlatformConfigLoader } from './platform-config-loader.ts'

/** Given when the container is made. */
export const platformConfigProvider = derive((): PlatformConfig => {
  throw new Error('The state was made without the configuration of the service')
})

/** Finds the configuration for this start of the app. */
export async function loadPlatformConfig(
  device: Device,
  appPath: AppPath,
): Promise<PlatformConfig> {
  const path = platformConfigArgument(await device.system.commandLine())
  return await new PlatformConfigLoader(device, appPath, builtInConfig()).load(path)
}
