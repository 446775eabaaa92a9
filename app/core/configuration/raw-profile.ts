import type { JsonObject } from '../../common/records/json.ts'

/**
 * A profile that the core has parsed, or that a script has returned. A long one stays in bytes until a worker parses
 * it, since that would block the page.
 */
export type RawProfile = JsonObject | Uint8Array

/** For workers: parses the profile if it is still bytes. */
export function openProfile(raw: RawProfile): JsonObject {
  const profile = raw instanceof Uint8Array ? openAnswer(raw) : raw
  if (!('rule' in profile)) return profile
  // In the core's answer, the key of the rules is "rule".
  const { rule, ...others } = profile
  return { ...others, rules: rule ?? [] }
}

/** For workers: parses the result in an answer of the core. */
export const openAnswer = (answer: Uint8Array): JsonObject =>
  JSON.parse(new TextDecoder().decode(answer)).result

/** Wraps a profile in JSON as the bytes of a core's answer. */
export const packProfile = (json: string): RawProfile =>
  new TextEncoder().encode(`{"result":${json}}`)
