import type { RawProfile } from '../configuration/raw-profile.ts'

/** What a script has made of a profile, or why it has made nothing. */
export type ScriptOutcome = { profile: RawProfile } | { failure: string }

/** In milliseconds. */
export const longestRun = 10_000

export const ranTooLong: ScriptOutcome = { failure: 'script ran for too long' }
