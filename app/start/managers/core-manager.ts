import { compactError } from '../../common/log/compact-error.ts'
import { commonPrint } from '../../common/log/log.ts'
import { runAfterFrame } from '../../common/tasks/run-after-frame.ts'
import {
  domainRoutingPatchProvider,
  socks5ChainPatchProvider,
} from '../../connection/account-answers.ts'
import { setupActionProvider } from '../../connection/setup/setup-action.ts'
import { setupPatchProvider, updateParamsProvider } from '../../connection/setup/setup-patch.ts'
import { globalRulesProvider } from '../../profiles/rules/global-rules.ts'
import { Notifier } from '../../state/container/notifier.ts'
import { provide } from '../../state/container/provide.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'

/** Brings to the core what changes in the profile, the settings and the account. */
export class CoreManager extends Notifier<void> {
  protected override build(): void {
    const { listen } = this
    const setup = this.notifier(setupActionProvider)
    listen(currentProfileIdProvider, () =>
      runAfterFrame(() => {
        if (this.mounted) void setup.fullSetup()
      }),
    )
    listen(setupPatchProvider, () => setup.applyProfileDebounce())
    listen(updateParamsProvider, () => setup.updateConfigDebounce())
    listen(globalRulesProvider, ({ value }, before) => {
      if (value && before?.value) setup.applyIfGlobalRulesUsed()
    })
    listen(domainRoutingPatchProvider, () => void this.#applyNow('Domain routing'))
    listen(socks5ChainPatchProvider, ({ config }, before) => {
      if (config || before?.config) void this.#applyNow('SOCKS5 chain')
    })
  }

  async #applyNow(what: string): Promise<void> {
    try {
      await this.notifier(setupActionProvider).applyWays()
    } catch (error) {
      commonPrint.log(`${what} apply failed: ${compactError(error)}`, 'warning')
    }
  }
}

export const coreManagerProvider = provide(CoreManager)
