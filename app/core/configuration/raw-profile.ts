import type { JsonObject } from '../../common/records/json.ts'

/**
 * A profile as the core has read it, or as a script has left it. A long one is bytes: the page would stand still while
 * it looked into them, and only hands them on to a worker.
 */
export type RawProfile = JsonObject | Uint8Array

/** For workers: parses the profile if it is still bytes. */
export function openProfile(raw: RawProfile): JsonObject {
  const profile = raw instanceof Uint8Array ? openAnswer(raw) : raw
  if (!('rule' in profile)) return profile
  // The core's answer names the rules "rule".
  const { rule, ...others } = profile
  return { ...others, rules: rule ?? [] }
}

/** For workers: parses the result in an answer of the core. */
export const openAnswer = (answer: Uint8Array): JsonObject =>
  JSON.parse(new TextDecoder().decode(answer)).result

/** Wraps a profile in JSON as the bytes of a core's answer. */
export const packProfile = (json: string): RawProfile =>
  new TextEncoder().encode(`{"result":${json}}`)
