import { setTimeout as nextTurn } from 'node:timers/promises'
import { onTestFinished } from 'vitest'
import type { Device } from '../../../device/device.ts'
import { freePort } from '../../../host/core/testing/test-core.ts'
import { temporaryFolder, testCleanUp, testDevice } from '../../../host/testing/test-device.ts'
import { seedEmail, seedPassword } from '../../../service/accounts.ts'
import { startService } from '../../../service/service.ts'
import document from '../../../service/testing/platform.json' with { type: 'json' }
import { coreActionProvider } from '../../connection/core-action.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { createState } from '../../start/create-state.ts'
import { bootDecisionProvider, bootGuardProvider } from '../../start/launch/crash-guard.ts'
import { androidManagerProvider } from '../../start/managers/android-manager.ts'
import { coreManagerProvider } from '../../start/managers/core-manager.ts'
import { readStored } from '../../start/stored.ts'
import type { StateContainer } from '../../state/container/container.ts'
import { initProvider } from '../../state/global-state.ts'
import { patchClashConfigProvider } from '../../state/settings.ts'
import { storeActionProvider } from '../../state/store-action.ts'
import { heartbeatProvider } from '../session/heartbeat.ts'
import { platformAccountProvider } from '../session/signed-in.ts'

/** The service, and a machine on which the app can be opened again and again. */
export async function openMachine() {
  const cleanUp = testCleanUp()
  const service = await startService(document, cleanUp)
  const dataFolder = temporaryFolder()
  let state: StateContainer | undefined
  const close = async () => {
    // Waits for a profile that is being applied, which still needs the state.
    await nextTurn()
    await state?.notifier(setupActionProvider).applyProfile()
    state?.dispose()
  }
  onTestFinished(close)

  const localOrigins = new Map(service.localOrigins)
  const setOnline = (online: boolean) => {
    localOrigins.clear()
    if (online) for (const [host, origin] of service.localOrigins) localOrigins.set(host, origin)
  }

  /** Starts the app, and ends the start before. With `reloading`, host and core continue as after a page reload. */
  const open = async ({ reloading }: { reloading?: Device } = {}) => {
    await state?.notifier(storeActionProvider).savePreferences()
    await close()
    const device = reloading ?? testDevice({ dataFolder, localOrigins })
    state = createState(await readStored(device))
    const { notifier, read } = state
    const mixedPort = reloading ? read(patchClashConfigProvider).mixedPort : await freePort()
    notifier(patchClashConfigProvider).update((config) => ({ ...config, mixedPort }))
    read(androidManagerProvider)
    read(coreManagerProvider)
    read(heartbeatProvider)
    await notifier(coreActionProvider).startCore()
    const account = notifier(platformAccountProvider)
    await account.restore()
    const setup = notifier(setupActionProvider)
    await setup.initStatus()
    notifier(initProvider).set(true)
    // Otherwise the next start would take this one for a crash.
    await read(bootGuardProvider).markRunning(read(bootDecisionProvider))
    return { state, device, account, setup, port: mixedPort }
  }
  return { service, open, setOnline }
}

/** The app, signed in as one of the service's accounts such as "demo", or else as a guest. */
export async function openAs(name?: string) {
  const machine = await openMachine()
  const app = await machine.open()
  const signIn = (name: string) => app.account.login(seedEmail(name), seedPassword)
  if (name) await signIn(name)
  return { ...machine, ...app, signIn }
}

type Service = Awaited<ReturnType<typeof startService>>

/** An account with a plan, at the given address. */
export function register({ accounts }: Service, email: string) {
  const expiresAt = Math.floor(Date.now() / 1000) + 3600
  const plan = { id: 1, name: 'Premium', traffic: 1e9, used: 0, expiresAt }
  return Object.assign(accounts.create(email, password), { plan })
}

export const password = 'secret'
