import type { JsonObject } from '../../common/records/json.ts'

/**
 * A profile as the core has read it, or as a script has left it. A long one is bytes: the page would stand still while
 * it looked into them, and only hands them on to a worker.
 */
export type RawProfile = JsonObject | Uint8Array

/** For workers: reads the profile where that is still to be done. */
export function openProfile(raw: RawProfile): JsonObject {
  const profile = raw instanceof Uint8Array ? openAnswer(raw) : raw
  if (!('rule' in profile)) return profile
  // The core has its own name for them.
  const { rule, ...others } = profile
  return { ...others, rules: rule ?? [] }
}

/** For workers: the result in a long answer of the core. */
export const openAnswer = (answer: Uint8Array): JsonObject =>
  JSON.parse(new TextDecoder().decode(answer)).result

/** The bytes of a profile in JSON, as they stand in an answer of the core. */
export const packProfile = (json: string): RawProfile =>
  new TextEncoder().encode(`{"result":${json}}`)
