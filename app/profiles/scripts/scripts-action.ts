import { connectionControlProvider } from '../../state/connection.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { appPathProvider, deviceProvider } from '../../state/machine/device.ts'
import { currentProfileProvider } from '../current-profile.ts'
import { renewStored } from '../stored/renew-stored.ts'
import { path, type Script, update } from './script.ts'
import { scriptsProvider } from './scripts.ts'

/** Changes scripts, and applies the current profile again when it runs one of them. */
export class ScriptsAction extends Notifier<void> {
  protected override build(): void {}

  async updateScript(script: Script): Promise<void> {
    const download = async () => {
      const { lastUpdateTime } = await update(script, this.read)
      return { lastUpdateTime }
    }
    const { renewed, stored } = await renewStored(script, scriptsProvider, download, this.ready)
    if (renewed) return this.putScript(renewed)
    // The URL was changed meanwhile, and the file has the text of the former one.
    if (stored) return await this.updateScript(stored)
    await this.read(deviceProvider).files.remove(path(script, this.read(appPathProvider)))
  }

  putScript(script: Script): void {
    this.notifier(scriptsProvider).put(script)
    const profile = this.read(currentProfileProvider)
    if (profile?.extendType === 'script' && profile.scriptId === script.id) {
      this.read(connectionControlProvider).applyProfileDebounce()
    }
  }
}

export const scriptsActionProvider = provide(ScriptsAction)
