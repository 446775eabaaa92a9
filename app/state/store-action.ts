import { debouncer } from '../common/tasks/keyed-tasks.ts'
import { Config } from '../settings/config.ts'
import { Notifier } from './container/notifier.ts'
import { provide } from './container/provide.ts'
import { preferencesProvider } from './preferences.ts'
import { configProvider } from './settings.ts'

/** Stores the settings document. */
export class StoreAction extends Notifier<void> {
  #unsaved = false

  protected override build(): void {
    this.onDispose(() => debouncer.cancel('savePreferences'))
  }

  /** Once the changes have stopped for a while. */
  savePreferencesDebounce(): void {
    this.#unsaved = true
    debouncer.call('savePreferences', () => this.savePending())
  }

  /** At once, if something has changed: the page may be gone soon. */
  async savePending(): Promise<void> {
    if (!this.#unsaved) return
    this.#unsaved = false
    try {
      await this.savePreferences()
    } catch (error) {
      this.#unsaved = true
      throw error
    }
  }

  async savePreferences(): Promise<void> {
    await this.read(preferencesProvider).saveConfig(Config.toJson(this.read(configProvider)))
  }
}

export const storeActionProvider = provide(StoreAction)
