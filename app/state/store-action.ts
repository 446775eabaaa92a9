import { debouncer } from '../common/tasks/keyed-tasks.ts'
import { Config } from '../settings/config.ts'
import { Notifier } from './container/notifier.ts'
import { provide } from './container/provide.ts'
import { preferencesProvider } from './machine/preferences.ts'
import { configProvider } from './settings.ts'

/** Stores the settings document. Its state counts the saves that were refused. */
export class StoreAction extends Notifier<number> {
  #unsaved = false

  protected override build(): number {
    this.onDispose(() => debouncer.cancel('savePreferences'))
    return 0
  }

  /** Saves the settings, debounced. */
  savePreferencesDebounce(): void {
    this.#unsaved = true
    debouncer.call('savePreferences', () => this.savePending())
  }

  /** Saves changed settings at once, since the page may be closing. */
  async savePending(): Promise<void> {
    if (this.#unsaved) await this.savePreferences()
  }

  async savePreferences(): Promise<void> {
    this.#unsaved = false
    debouncer.cancel('savePreferences')
    const config = Config.toJson(this.read(configProvider))
    if (await this.read(preferencesProvider).saveConfig(config)) return
    this.#unsaved = true
    if (this.mounted) this.state += 1
  }
}

export const storeActionProvider = provide(StoreAction)
