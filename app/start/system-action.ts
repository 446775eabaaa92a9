import { compactError } from '../common/compact-error.ts'
import { commonPrint } from '../common/log.ts'
import { withTimeout } from '../common/with-timeout.ts'
import { deviceProvider } from '../state/device.ts'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'
import { storeActionProvider } from '../state/store-action.ts'
import { bootGuardProvider } from './crash-guard.ts'

/** Closes the app in good order. */
export class SystemAction extends Notifier<void> {
  #exit: Promise<void> | undefined

  protected override build(): void {}

  /** Runs once, however often a person asks. What hangs or fails does not keep the app open. */
  handleExit({ saveConfig = true } = {}): Promise<void> {
    this.#exit ??= this.#close(saveConfig)
    return this.#exit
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
