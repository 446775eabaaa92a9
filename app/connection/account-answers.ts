import type { DomainRoute } from '../core/rules/domain-route.ts'
import type { Socks5ChainConfig } from '../core/socks5-chain-config.ts'
import { derive, load } from '../state/container/provide.ts'

// What a connection asks of the account, which stands above it and gives the answers.

/** Whether somebody is signed in whose plan covers the current profile. */
export const mayConnectProvider = derive(() => false)

/** Whether a connection that is there may go on, although none could be made now. */
export const mayGoOnProvider = derive(() => false)

/** Whether the service has yet to tell of the plan. Until then nobody knows by which ways the person's traffic goes. */
export const awaitsPlanProvider = derive(() => false)

/**
 * Settles once the two answers below have been read from where the account keeps them, and fails when they can't be: a
 * configuration without them could lead traffic another way than the person chose.
 */
export const accountWaysReadProvider = load(async (): Promise<void> => {})

/** The ways that the person gave to single domains. */
export interface DomainRoutingPatch {
  readonly routes: ReadonlyMap<string, DomainRoute>
  /** Milliseconds since the epoch; null when they don't expire. */
  readonly expiresAt: number | null
}

export const domainRoutingPatchProvider = derive(
  (): DomainRoutingPatch => ({ routes: new Map(), expiresAt: null }),
)

/** The person's own proxy behind the line. */
export interface Socks5ChainPatch {
  /** Null while it is switched off. */
  readonly config: Socks5ChainConfig | null
  /** Whether the plan includes it. */
  readonly allowed: boolean
}

export const socks5ChainPatchProvider = derive(
  (): Socks5ChainPatch => ({ config: null, allowed: false }),
)
