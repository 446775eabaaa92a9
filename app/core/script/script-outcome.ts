import type { Json } from '../../common/json.ts'

/** What the function `main` of a script returned, or why there is nothing. */
export type ScriptOutcome = { returned: Json } | { failure: string }

/** In milliseconds. */
export const longestRun = 10_000

export const ranTooLong: ScriptOutcome = { failure: 'script ran for too long' }
