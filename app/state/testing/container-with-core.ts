import type { Override, StateContainer } from '../container/container.ts'
import { coreControllerProvider, serviceProvider } from '../core.ts'
import { coreStatusProvider } from '../core-status.ts'
import { testContainer } from './test-container.ts'

/** The state of an app on a fresh machine whose core is ready. */
export async function containerWithCore(overrides?: readonly Override[]): Promise<StateContainer> {
  const state = await testContainer(overrides)
  await state.read(serviceProvider).init()
  await state.read(coreControllerProvider).init(0)
  state.notifier(coreStatusProvider).set('connected')
  return state
}
