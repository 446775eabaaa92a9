import type { DomainRoute } from '../core/domain-route.ts'
import type { Socks5ChainConfig } from '../core/socks5-chain-config.ts'
import type { PebboMascotExpression } from '../elements/mascot-expression.ts'
import { derive, load } from '../state/provide.ts'
import type { AppLocalizations } from '../texts/app-localizations.ts'

// What a connection asks of the account, which stands above it and gives the answers.

/** Whether somebody is signed in whose plan covers the current profile. */
export const mayConnectProvider = derive(() => false)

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

/** The account as a person sees it who wants to connect. */
export interface AccountStanding {
  /** Whether there is a plan that can be used. */
  readonly isActive: boolean
  readonly expression: PebboMascotExpression
  /** Why there is no connection. */
  readonly label: AccountText
  /** What the person has, or lacks, to connect. */
  readonly summary: AccountText
  /** What there is to do when they can't connect. There is nothing to `run` while the account is still being read. */
  readonly remedy: { readonly label: AccountText; readonly run?: () => void }
}

type AccountText = (texts: AppLocalizations) => string

export const accountStandingProvider = derive(
  (): AccountStanding => ({
    isActive: false,
    expression: 'guest',
    label: (texts) => texts.simpleSignedOut,
    summary: (texts) => texts.simpleSignedOut,
    remedy: { label: (texts) => texts.loading },
  }),
)
