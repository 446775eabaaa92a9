import type { RawProfile } from '../configuration/raw-profile.ts'

/** The profile that a script has returned, or the reason for its failure. */
export type ScriptOutcome = { profile: RawProfile } | { failure: string }

export const scriptTimeoutMs = 10_000

export const ranTooLong: ScriptOutcome = { failure: 'script ran for too long' }
