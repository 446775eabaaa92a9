import { coreLibProvider } from '../connection/core-lib.ts'
import { dialogsProvider } from '../elements/dialogs.ts'
import { coreControllerProvider, coreHandlerProvider } from '../state/core.ts'
import { coreStatusProvider } from '../state/core-status.ts'
import { versionProvider } from '../state/machine.ts'
import { Notifier } from '../state/notifier.ts'
import { provide } from '../state/provide.ts'
import type { Access } from '../state/scope.ts'

// What the start asks of rooms that are still to be built, each under the name that it will have there. Until then it
// does what is true without that room. Whoever builds one takes it out of here.

abstract class Controller extends Notifier<void> {
  protected override build(): void {}
}

class CoreAction extends Controller {
  /** Never fails: a person sees the status, and reads why. */
  async startCore(): Promise<void> {
    try {
      await this.#bringUp(() => this.notifier(coreLibProvider).start())
    } catch (error) {
      this.read(dialogsProvider).showBanner((error as Error).message, { level: 'error' })
    }
  }

  async restartCore(): Promise<boolean> {
    await this.#bringUp(() => this.notifier(coreLibProvider).restart())
    return true
  }

  async #bringUp(step: () => Promise<unknown>): Promise<void> {
    const status = this.notifier(coreStatusProvider)
    status.set('connecting')
    try {
      await step()
      const isInit = await this.read(coreHandlerProvider).isInit()
      if (!isInit) await this.read(coreControllerProvider).init(this.read(versionProvider))
      status.set('connected')
    } catch (error) {
      status.set('disconnected')
      throw error
    }
  }
}
export const coreActionProvider = provide(CoreAction)

/** Nobody can sign in yet. */
class PlatformAccount extends Controller {
  async restore(): Promise<void> {}
}
export const platformAccountProvider = provide(PlatformAccount)

/** No profile can be applied yet. */
class SetupAction extends Controller {
  /** Takes over a connection that is still running, or connects when the person wants that at each start. */
  async initStatus(): Promise<void> {}
  syncSuspend(): void {}
  async setRunning(_running: boolean): Promise<boolean> {
    return false
  }
  async restartVpn(): Promise<void> {}
  /** Applies another profile. */
  async fullSetup(): Promise<boolean> {
    return false
  }
  async applyProfile(_options: { silence: boolean }): Promise<boolean> {
    return false
  }
  applyProfileDebounce(): void {}
  applyIfGlobalRulesUsed(): void {}
  updateConfigDebounce(): void {}
}
export const setupActionProvider = provide(SetupAction)

class CommonAction extends Controller {
  /** Offers a newer version of the app. */
  async autoCheckUpdate(): Promise<void> {}
}
export const commonActionProvider = provide(CommonAction)

/** Loads what anybody may see of the service, before it is asked for. */
export async function preloadPlatformData(_read: Access['read']): Promise<void> {}

/** Keeps the code of an invitation that a link brought. */
class PlatformInviteStore extends Controller {
  async capture(_link: URL): Promise<void> {}
}
export const platformInviteStoreProvider = provide(PlatformInviteStore)

/** Has the pictures at hand before they are shown. */
export async function precacheTargetIcons(
  _sources: readonly string[],
  _read: Access['read'],
): Promise<void> {}
