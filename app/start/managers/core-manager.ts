/*
 * Listens to providers and passes each change on in the way that fits it: a full setup for another
 * profile, debounced calls for settings, an immediate apply for routing. It holds no state of its
 * own. Nobody awaits `#applyNow` and `#followLog`, so they log their failures themselves.
 */
import { logFailure } from '../../common/log/log.ts'
import { runAfterFrame } from '../../common/tasks/run-after-frame.ts'
import {
  domainRoutingPatchProvider,
  socks5ChainPatchProvider,
} from '../../connection/account-answers.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { setupPatchProvider, updateParamsProvider } from '../../connection/setup/setup-patch.ts'
import { globalRulesProvider } from '../../profiles/rules/global-rules.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { coreHandlerProvider } from '../../state/core.ts'
import { coreStatusProvider } from '../../state/core-status.ts'
import { appSettingProvider, currentProfileIdProvider } from '../../state/settings.ts'

/** Applies changes of the profile, the settings and the account to the core. */
export class CoreManager extends Notifier<void> {
  protected override build(): void {
    const { listen } = this
    const setup = this.notifier(setupActionProvider)
    listen(currentProfileIdProvider, () => {
      runAfterFrame(() => {
        // The frame may come after the manager has been disposed of.
        if (this.mounted) void setup.fullSetup()
      })
    })
    listen(setupPatchProvider, () => setup.applyProfileDebounce())
    listen(updateParamsProvider, () => setup.updateConfigDebounce())
    listen(globalRulesProvider, ({ value }, before) => {
      // Rules that have just been loaded aren't a change: without an earlier value, nothing is
      // applied. An empty list is a value, so going from [] to some rules counts.
      if (value && before?.value) setup.applyIfGlobalRulesUsed()
    })
    listen(domainRoutingPatchProvider, () => void this.#applyNow('Domain routing'))
    listen(socks5ChainPatchProvider, ({ config }, before) => {
      // A config that is added, replaced or removed counts; a change of `allowed` with no config
      // on either side doesn't.
      if (config || before?.config) void this.#applyNow('SOCKS5 chain')
    })
    listen(wantsCoreLogProvider, (isWanted) => void this.#followLog(isWanted))
  }

  async #followLog(isWanted: boolean): Promise<void> {
    // The derived value also turns false when the connection ends, and then there is no connected
    // core to ask.
    if (this.read(coreStatusProvider) !== 'connected') return
    try {
      await this.read(coreHandlerProvider).followLog(isWanted)
    } catch (error) {
      logFailure('Asking for the core’s log failed', error)
    }
  }

  async #applyNow(what: string): Promise<void> {
    try {
      await this.notifier(setupActionProvider).applyRouting()
    } catch (error) {
      logFailure(`${what} apply failed`, error)
    }
  }
}

/** Whether the core must send its log. Each new core has to be asked again. */
const wantsCoreLogProvider = derive(
  ({ watch }) => watch(appSettingProvider).openLogs && watch(coreStatusProvider) === 'connected',
)

export const coreManagerProvider = provide(CoreManager)
