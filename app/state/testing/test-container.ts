/*
 * Builds a StateContainer over a test device and disposes of it through Vitest's hook, so callers
 * needn't dispose of it themselves but must call this while a test runs.
 */
import { onTestFinished } from 'vitest'
import type { DeviceOptions } from '../../../host/device.ts'
import { testDevice } from '../../../host/testing/test-device.ts'
import { AppPath } from '../../common/machine/app-path.ts'
import { type Override, override, StateContainer } from '../container/container.ts'
import { appPathProvider, deviceProvider } from '../machine/device.ts'

/** The state of an app on a fresh machine, until the running test has finished. */
export async function testContainer(
  overrides: readonly Override[] = [],
  options: Partial<DeviceOptions> = {},
): Promise<StateContainer> {
  const device = testDevice(options)
  // The paths are taken from the same device that goes into the container, so paths and files
  // belong together.
  const container = new StateContainer([
    override(deviceProvider, device),
    override(appPathProvider, new AppPath(await device.system.directories())),
    ...overrides,
  ])
  onTestFinished(() => container.dispose())
  return container
}
