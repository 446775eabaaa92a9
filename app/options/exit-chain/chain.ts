import { activePlanProvider, platformProfileIdProvider } from '../../account/plan/active-plan.ts'
import type { accountKeys } from '../../account/session/token-keys.ts'
import type { Socks5ChainPatch } from '../../connection/account-answers.ts'
import { issue, Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { derive, provide } from '../../state/container/provide.ts'
import { currentProfileIdProvider } from '../../state/settings.ts'
import { AccountSetting } from '../account-setting.ts'

/** Whether the plan includes an exit proxy. */
export const socks5ChainAllowedProvider = derive(
  ({ watch }) => watch(activePlanProvider)?.socks5ChainEnabled === true,
)

/** The exit proxy: the person's own SOCKS5 server after the line. */
export class Socks5Chain extends AccountSetting<Socks5ChainConfig> {
  protected readonly initial = Socks5ChainConfig.defaults
  protected readonly kind = Socks5ChainConfig

  protected override key(keys: ReturnType<typeof accountKeys>, email: string): string {
    return keys.socks5Chain(email)
  }

  /** Switching it off is always allowed. */
  protected override check(config: Socks5ChainConfig): void {
    if (!config.enabled) return
    if (this.read(socks5ChainAllowedProvider) && issue(config) === null) return
    throw new Error('SOCKS5 chain is unavailable')
  }
}

export const socks5ChainProvider = provide(Socks5Chain, { keepAlive: false })

/** The exit proxy that applies to the current profile; none unless it is the account's. */
export const accountChainProvider = derive(({ watch }): Socks5ChainPatch => {
  const { value } = watch(socks5ChainProvider)
  const isInUse =
    value?.enabled && watch(currentProfileIdProvider) === watch(platformProfileIdProvider)
  if (!isInUse) return { config: null, allowed: false }
  return { config: value, allowed: watch(socks5ChainAllowedProvider) }
})
