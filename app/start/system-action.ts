import { commonPrint, logFailure } from '../common/log/log.ts'
import { pause } from '../common/tasks/pause.ts'
import { withTimeout } from '../common/tasks/with-timeout.ts'
import { coreLibProvider } from '../connection/core-lib.ts'
import { Notifier } from '../state/container/notifier.ts'
import { provide } from '../state/container/provide.ts'
import { appProvider } from '../state/machine/app-plugin.ts'
import { deviceProvider } from '../state/machine/device.ts'
import { localIpProvider } from '../state/machine/facts.ts'
import { appSettingProvider } from '../state/settings.ts'
import { storeActionProvider } from '../state/store-action.ts'
import { bootGuardProvider } from './launch/crash-guard.ts'

/** Closes the app, and reads the device's local IP address. */
export class SystemAction extends Notifier<void> {
  #exit: Promise<void> | undefined

  protected override build(): void {}

  /** Moves the app to the background or closes it, depending on the settings. */
  async handleClose(): Promise<void> {
    if (this.read(appSettingProvider).minimizeOnExit) await this.read(appProvider)?.moveTaskToBack()
    else await this.handleExit()
  }

  /** Saves the settings and closes the app. Runs only once. Failures and hanging tasks don't prevent closing. */
  handleExit({ saveConfig = true } = {}): Promise<void> {
    this.#exit ??= this.#close(saveConfig)
    return this.#exit
  }

  async #close(saveConfig: boolean): Promise<void> {
    await withTimeout(this.#tidyUp(saveConfig), () => {}, 3000)
    await this.read(deviceProvider).system.exit()
  }

  async #tidyUp(saveConfig: boolean): Promise<void> {
    const store = this.notifier(storeActionProvider)
    await Promise.all([
      saveConfig && store.savePreferences().catch(failed('Preferences save')),
      this.read(bootGuardProvider).markClosed().catch(failed('Noting the end of the app')),
    ])
    await this.notifier(coreLibProvider).close().catch(failed('Closing the core'))
    commonPrint.log('exit')
  }

  /** Reads the local IP address, after a short delay in which the device gets its new one. */
  async updateLocalIp(): Promise<void> {
    const localIp = this.notifier(localIpProvider)
    localIp.set(null)
    await pause(300)
    if (!this.mounted) return
    const address = await this.read(deviceProvider).network.localAddress()
    if (this.mounted) localIp.set(address)
  }
}

const failed = (what: string) => (error: unknown) => logFailure(`${what} failed`, error, 'error')

export const systemActionProvider = provide(SystemAction)
