import type { PlatformLoginLimit } from '../../platform/operations/sign-in.ts'
import type { PlatformSubscription } from '../../platform/operations/subscription.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import type { PlatformSyncStep } from './sync-step.ts'

/** What the app knows of the person's account. */
export interface PlatformAccountState {
  /** The session token, which authorizes requests; null while nobody is signed in. Never log it. */
  readonly session: string | null
  /** The current step of a sign-in or refresh; null when none is running. */
  readonly step: PlatformSyncStep | null
  /** The plan as it was last loaded. */
  readonly subscription: PlatformSubscription | null
  /** When the plan was last loaded. */
  readonly syncedAt: Date | null
  /** Set while a sign-in waits for the person to choose which devices to sign out. */
  readonly loginLimit: PlatformLoginLimit | null
  /** The last failure, as a sentence for the person. */
  readonly message: string | null
  /** Why the service has ended the session. */
  readonly code: SessionEnd | null
}

export type SessionEnd = 'SESSION_INVALID' | 'ACCOUNT_SUSPENDED'

export const signedOut: PlatformAccountState = {
  session: null,
  step: null,
  subscription: null,
  syncedAt: null,
  loginLimit: null,
  message: null,
  code: null,
}

/** Whether a sign-in or refresh is running. */
export const busy = ({ step }: PlatformAccountState): boolean => step !== null

/** Whether the session of an earlier start is being restored. */
export const restoring = ({ step }: PlatformAccountState): boolean => step === 'session'

/** The sentence for the last failure; null without one. */
export function error(
  { code, message }: PlatformAccountState,
  texts: AppLocalizations,
): string | null {
  if (code === null) return message
  return code === 'ACCOUNT_SUSPENDED'
    ? texts.platformAccountSuspended
    : texts.platformSessionInvalid
}
