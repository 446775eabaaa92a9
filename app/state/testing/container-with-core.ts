/*
 * Prepares tests that need a working core: one helper starts the service, then the core, and marks
 * it connected; the other hands that core a configuration by way of a file.
 */
import type { Override, StateContainer } from '../container/container.ts'
import { coreControllerProvider, coreHandlerProvider, serviceProvider } from '../core.ts'
import { coreStatusProvider } from '../core-status.ts'
import { appPathProvider, deviceProvider } from '../machine/device.ts'
import { testContainer } from './test-container.ts'

/** The state of an app on a fresh machine whose core is ready. */
export async function containerWithCore(overrides?: readonly Override[]): Promise<StateContainer> {
  const state = await testContainer(overrides)
  await state.read(serviceProvider).init()
  await state.read(coreControllerProvider).init(0)
  // The status is set by hand here; UpdatingKeys, for one, ends the core's updates on any other
  // status.
  state.notifier(coreStatusProvider).set('connected')
  return state
}

/** Sends the core a configuration and the selected lines. */
export async function setUpCore(
  { read }: StateContainer,
  configuration: object,
  selectedMap: ReadonlyMap<string, string> = new Map(),
): Promise<void> {
  const options = { testUrl: '', skipCertVerify: false, delayTestTimeout: 1000, mitmCapture: false }
  const { configFilePath } = read(appPathProvider)
  // setupConfig receives no configuration as an argument, so the file has to be written before the
  // call.
  await read(deviceProvider).files.write(configFilePath, JSON.stringify(configuration))
  await read(coreHandlerProvider).setupConfig({ base: null, selectedMap, options })
}
