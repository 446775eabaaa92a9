import { compactError } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'
import { withTimeout } from '../common/with-timeout.ts'
import { deviceProvider } from '../state/device.ts'
import { localIpProvider } from '../state/machine.ts'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'
import { storeActionProvider } from '../state/store-action.ts'
import { bootGuardProvider } from './crash-guard.ts'

/** What the app does with the machine that it runs on. */
export class SystemAction extends Notifier<void> {
  #exit: Promise<void> | undefined

  protected override build(): void {}

  /** Closes the app in good order. Runs once, however often a person asks. What hangs or fails does not keep the app open. */
  handleExit({ saveConfig = true } = {}): Promise<void> {
    this.#exit ??= this.#close(saveConfig)
    return this.#exit
  }

  /** The machine needs a moment for its new address. */
  async updateLocalIp(): Promise<void> {
    const localIp = this.notifier(localIpProvider)
    localIp.set(null)
    await new Promise((resolve) => setTimeout(resolve, 300))
    if (!this.mounted) return
    const address = await this.read(deviceProvider).network.localAddress()
    if (this.mounted) localIp.set(address)
  }

  async #close(saveConfig: boolean): Promise<void> {
    const tidied = Promise.all([
      saveConfig && this.notifier(storeActionProvider).savePreferences().catch(logFailure),
      this.read(bootGuardProvider).markClosed().catch(logFailure),
    ])
    await withTimeout<unknown>(tidied, () => {}, 3000)
    await this.read(deviceProvider).system.exit()
  }
}

function logFailure(error: unknown): void {
  commonPrint.log(`Preferences save failed: ${compactError(error)}`, 'error')
}

export const systemActionProvider = provide(SystemAction)
