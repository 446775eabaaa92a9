/*
 * Joins the command line, the built-in document and the loader, so that a start of the app ends
 * with one configuration or an exception.
 */
import type { Device } from '../../../device/device.ts'
import type { AppPath } from '../../common/machine/app-path.ts'
import { derive } from '../../state/container/provide.ts'
import { platformConfigArgument } from './argument.ts'
import { builtInConfig } from './built-in.ts'
import type { PlatformConfig } from './config.ts'
import { PlatformConfigLoader } from './loader.ts'

/** Overridden when the container is created. */
export const platformConfigProvider = derive((): PlatformConfig => {
  throw new Error('The state was made without the configuration of the service')
})

/** Finds the configuration for this start of the app. */
export async function loadPlatformConfig(
  device: Device,
  appPath: AppPath,
): Promise<PlatformConfig> {
  // The argument is parsed first, so a malformed one throws before the loader takes its lock or
  // reads a file.
  const path = platformConfigArgument(await device.system.commandLine())
  return await new PlatformConfigLoader(device, appPath, builtInConfig()).load(path)
}
