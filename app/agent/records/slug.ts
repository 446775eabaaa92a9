/*
 * Reads the API's answer on whether a subdomain is available, and checks the form of a subdomain
 * locally without a request.
 */
import type { ValueOf } from '../../common/records/kind.ts'
import { isTrue, nameOr, textOrNumber } from '../../common/records/lenient-kinds.ts'
import { record } from '../../common/records/record.ts'

export const PlatformAgentSlugIssue = nameOr('unknown', [
  'invalid',
  'reserved',
  'taken',
  'cooldown',
])
export type PlatformAgentSlugIssue = ValueOf<typeof PlatformAgentSlugIssue>

/** Whether a subdomain is available, and if not, why. */
export const PlatformAgentSlugCheck = record(
  {
    slug: textOrNumber,
    hostname: textOrNumber,
    available: isTrue,
    reason: PlatformAgentSlugIssue.orNull,
  },
  {
    // Makes the reason agree with `available`: it is null for an available slug and never null
    // otherwise.
    upgrade: (json) => ({
      ...json,
      reason: json.available === true ? null : (json.reason ?? 'unknown'),
    }),
  },
)
export interface PlatformAgentSlugCheck extends ValueOf<typeof PlatformAgentSlugCheck> {}

/**
 * Allows 1 to 20 characters: one letter or digit, optionally followed by up to 18 characters and a
 * final letter or digit. The pattern alone would accept "a--b", hence the second check.
 */
export const isAgentSlugWellFormed = (slug: string): boolean =>
  /^[a-z0-9](?:[a-z0-9-]{0,18}[a-z0-9])?$/.test(slug) && !slug.includes('--')

export const agentHostOf = (slug: string): string => `${slug}.torvane.example`
