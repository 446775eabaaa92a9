import type { DomainRoutes } from '../core/rules/domain-route.ts'
import type { Socks5ChainConfig } from '../core/socks5-chain-config.ts'
import { derive, load } from '../state/container/provide.ts'

// The connection's questions about the account. The account, a later room, overrides these providers.

/** Whether the account's plan allows connecting with the current profile. */
export const mayConnectProvider = derive(() => false)

/** Whether an existing connection may continue, even if a new one isn't allowed now. */
export const mayGoOnProvider = derive(() => false)

/** Whether the plan is still being loaded. Until then, the person's domain routes and exit proxy are unknown. */
export const awaitsPlanProvider = derive(() => false)

/**
 * Settles once the stored domain routes and the exit proxy have been read, and fails if that is impossible: a
 * configuration without them could route traffic differently from what the person chose.
 */
export const accountRoutingReadProvider = load(async (): Promise<void> => {})

/** The person's routes for single domains. */
export const domainRoutingPatchProvider = derive((): DomainRoutes => new Map())

/** The exit proxy: the person's own SOCKS5 server after the line. */
export interface Socks5ChainPatch {
  /** Null while the exit proxy is disabled. */
  readonly config: Socks5ChainConfig | null
  /** Whether the plan includes an exit proxy. */
  readonly allowed: boolean
}

export const socks5ChainPatchProvider = derive(
  (): Socks5ChainPatch => ({ config: null, allowed: false }),
)
