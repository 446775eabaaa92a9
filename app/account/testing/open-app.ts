import { readFileSync } from 'node:fs'
import { onTestFinished, vi } from 'vitest'
import { freePort } from '../../../host/core/testing/test-core.ts'
import { temporaryFolder, testDevice } from '../../../host/testing/test-device.ts'
import { startService } from '../../../service/service.ts'
import { coreManagerProvider } from '../../start/core-manager.ts'
import { createState } from '../../start/create-state.ts'
import type { StateContainer } from '../../state/container.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { heartbeatProvider } from '../heartbeat.ts'
import { platformAccountProvider } from '../platform-account.ts'

const document = JSON.parse(readFileSync('app/platform/built-in-config.json', 'utf8'))

export const email = 'me@home.test'
export const password = 'secret'

/** The service with one account that has a plan, and a machine on which the app can be opened again and again. */
export async function openMachine() {
  for (const level of ['debug', 'info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
  const cleanUp = new AsyncDisposableStack()
  onTestFinished(() => cleanUp.disposeAsync())
  const service = await startService(document, cleanUp)
  const day = 86_400
  const plan = { id: 1, name: 'Premium', traffic: 1e9, used: 0 }
  const account = Object.assign(service.accounts.create(email, password), {
    plan: { ...plan, expiresAt: Math.floor(Date.now() / 1000) + day },
  })
  const dataFolder = temporaryFolder()
  const device = testDevice({ dataFolder, localOrigins: service.localOrigins })

  let state: StateContainer | undefined
  /** Another start ends the one before. */
  const open = async () => {
    state?.dispose()
    state = await createState(device)
    const { notifier, read } = state
    onTestFinished(() => state?.dispose())
    const port = await freePort()
    notifier(patchClashConfigProvider).update((config) => ({ ...config, mixedPort: port }))
    read(coreManagerProvider)
    read(heartbeatProvider)
    return { state, port, account: notifier(platformAccountProvider) }
  }
  return { service, account, device, open }
}
