import type { PlatformLoginLimit } from '../../platform/operations/sign-in.ts'
import type { PlatformSubscription } from '../../platform/operations/subscription.ts'
import type { AppLocalizations } from '../../texts/app-localizations.ts'
import type { PlatformSyncStep } from './sync-step.ts'

/** What the app knows of the person's account. */
export interface PlatformAccountState {
  /** Sent with every request in the person's name; null while nobody is signed in. Never to be logged. */
  readonly session: string | null
  /** What is going on; null when nothing is. */
  readonly step: PlatformSyncStep | null
  /** The plan as the service told it last. */
  readonly subscription: PlatformSubscription | null
  /** When that was. */
  readonly syncedAt: Date | null
  /** The sign-in waits for the person to choose which other devices give way. */
  readonly loginLimit: PlatformLoginLimit | null
  /** What went wrong last, for the person to read. */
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

/** Whether the person has to wait before they can do anything else with the account. */
export const busy = ({ step }: PlatformAccountState): boolean => step !== null

/** Whether the sign-in of an earlier start is being taken up. */
export const restoring = ({ step }: PlatformAccountState): boolean => step === 'session'

/** What the person should know of the last failure. */
export function error(
  { code, message }: PlatformAccountState,
  texts: AppLocalizations,
): string | null {
  if (code === null) return message
  return code === 'ACCOUNT_SUSPENDED'
    ? texts.platformAccountSuspended
    : texts.platformSessionInvalid
}
