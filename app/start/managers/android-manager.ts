/*
 * Passes three things on to the Android side: the shared state, the calls left over without a
 * page, and the wish to be hidden from recent tasks. The shared state takes two routes: to the
 * service at once, if more than the setup parameters has changed, and to the preferences after a
 * second without changes. Failed calls to the service and the plugin are logged and go no further.
 */
import { logFailure } from '../../common/log/log.ts'
import type { JsonObject } from '../../common/records/json.ts'
import { sameContent } from '../../common/records/same-content.ts'
import { debouncer } from '../../common/tasks/keyed-tasks.ts'
import { callsWithoutPageProvider } from '../../connection/page-gone.ts'
import { sharedStateProvider } from '../../connection/shared-state.ts'
import { SharedState } from '../../core/bridge/shared-state.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { serviceProvider } from '../../state/core.ts'
import { appProvider } from '../../state/machine/app-plugin.ts'
import { preferencesProvider } from '../../state/machine/preferences.ts'
import { appSettingProvider } from '../../state/settings.ts'
import { storeActionProvider } from '../../state/store-action.ts'

/** Sends the VPN service its settings, and stores those that it needs while the app is closed. */
export class AndroidManager extends Notifier<void> {
  protected override build(): void {
    // A save that is still waiting would otherwise run after this notifier is gone.
    this.onDispose(() => debouncer.cancel('saveSharedFile'))
    this.listen(sharedStateProvider, (state, before) => {
      const save = () => this.read(preferencesProvider).saveShareState(SharedState.toJson(state))
      // Must stay above the early return, because a change of the setup parameters alone still has
      // to be stored. A later state replaces the waiting save under the same key.
      debouncer.call('saveSharedFile', save, 1000)
      const { setupParams } = state
      // Puts the new setup parameters into the old state, so the comparison ignores them. If just
      // the chosen line has changed, both sides are equal and the service isn't told.
      if (sameContent(state, { ...before, setupParams })) return
      this.read(serviceProvider).syncState(state).catch(logMissed)
    })
    const store = this.notifier(storeActionProvider)
    const prepare = (calls: readonly JsonObject[]) => {
      this.read(serviceProvider).onPageGone(calls).catch(logMissed)
      // Saves the settings in the same turn, so that the next page shows what these calls have applied.
      queueMicrotask(() => void store.savePending())
    }
    // Calls that were already waiting when the manager is built are handled too, not just later
    // ones.
    this.listen(callsWithoutPageProvider, prepare, { immediately: true })
    this.listen(hiddenProvider, (hidden) => this.#hide(hidden), { immediately: true })
  }

  #hide(hidden: boolean): void {
    this.read(appProvider)
      ?.hideFromRecentTasks(hidden)
      .catch((error: unknown) => logFailure('recent tasks', error))
  }
}

const logMissed = (error: unknown) => logFailure('The VPN service was not told', error)

/**
 * Narrows the settings to one boolean, so that changes to other settings don't call the plugin
 * again.
 */
const hiddenProvider = derive(({ watch }) => watch(appSettingProvider).hidden)

export const androidManagerProvider = provide(AndroidManager)
