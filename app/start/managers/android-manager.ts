import { compactError } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { sameContent } from '../../common/records/same-content.ts'
import { debouncer } from '../../common/tasks/keyed-tasks.ts'
import { sharedStateProvider } from '../../connection/shared-state.ts'
import { SharedState } from '../../core/bridge/shared-state.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { serviceProvider } from '../../state/core.ts'
import { preferencesProvider } from '../../state/machine/preferences.ts'

/** Keeps the VPN service informed, and leaves it what it reads while the app is closed. */
export class AndroidManager extends Notifier<void> {
  protected override build(): void {
    this.onDispose(() => debouncer.cancel('saveSharedFile'))
    this.listen(sharedStateProvider, (state, before) => {
      const save = () => this.read(preferencesProvider).saveShareState(SharedState.toJson(state))
      debouncer.call('saveSharedFile', save, 1000)
      const { setupParams } = state
      if (sameContent(state, { ...before, setupParams })) return
      this.read(serviceProvider)
        .syncState(state)
        .catch((error: unknown) =>
          commonPrint.log(`The VPN service was not told: ${compactError(error)}`, 'warning'),
        )
    })
  }
}

export const androidManagerProvider = provide(AndroidManager)
