/*
 * Reads an agent's overview from JSON and answers the questions that pages ask about it, such as
 * the stage, the progress and whether there is a ledger. The overview nests the other records:
 * parts wrapped in `ifObject` become null when they aren't objects, but an object with an invalid
 * field makes the whole overview fail. The functions below the records are pure and derive
 * everything from the parsed values.
 */
import { clamp } from '../../../kit/motion/clamp.ts'
import { seconds } from '../../common/date-time.ts'
import { bigint, integer, number, string, type ValueOf } from '../../common/records/kind.ts'
import { ifObject, isTrue, nameOr, textOrNumber } from '../../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import { PlatformAgentRules } from './rules.ts'

/**
 * The fallback is `none`, so a status the app doesn't know is treated as that of a person who
 * hasn't applied. Names are matched exactly: "Active" isn't `active`.
 */
export const PlatformAgentStatus = nameOr('none', [
  'pending',
  'active',
  'suspended',
  'frozen',
  'rejected',
  'revoked',
])
export type PlatformAgentStatus = ValueOf<typeof PlatformAgentStatus>

/** Whether a person may apply, and how many paying friends that takes. */
export const PlatformAgentEligibility = record(
  { paidInvitees: integer, required: integer, eligible: isTrue },
  { keys: snakeCase },
)
export interface PlatformAgentEligibility extends ValueOf<typeof PlatformAgentEligibility> {}

export const PlatformAgentApplication = record(
  { slug: textOrNumber, submittedAt: seconds.orNull, reviewNote: string.orNull },
  { keys: snakeCase },
)

export const PlatformAgentLevel = record(
  {
    level: integer,
    rate: number,
    /** An individual rate for this agent, which replaces the rate of the level. */
    rateOverride: number.orNull,
    paidInvitees: integer,
    nextLevel: integer.orNull,
    nextLevelMin: integer.orNull,
    remaining: integer.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformAgentLevel extends ValueOf<typeof PlatformAgentLevel> {}

/**
 * The totals that may be null keep "not sent" apart from zero, whereas the fields with `or(0n)`
 * don't.
 */
export const PlatformAgentBalance = record(
  {
    available: bigint,
    withdrawing: bigint.or(0n),
    pendingConfirm: bigint.or(0n),
    month: bigint.or(0n),
    settledTotal: bigint.orNull,
    withdrawnTotal: bigint.orNull,
    today: bigint.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformAgentBalance extends ValueOf<typeof PlatformAgentBalance> {}

/**
 * `available` is added by hand because it is required and has no default.
 */
export const emptyBalance: PlatformAgentBalance = {
  ...PlatformAgentBalance.defaults,
  available: 0n,
}

export const PlatformAgentDomainStatus = nameOr('unknown', [
  'provisioning',
  'active',
  'failed',
  'suspended',
])

export const PlatformAgentPendingDomain = record({ slug: textOrNumber, status: string.orNull })

/** The subdomain with which an agent promotes the service. */
export const PlatformAgentDomain = record(
  {
    slug: textOrNumber,
    url: textOrNumber,
    status: PlatformAgentDomainStatus,
    pendingChange: ifObject(PlatformAgentPendingDomain),
    changeAvailableAt: seconds.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformAgentDomain extends ValueOf<typeof PlatformAgentDomain> {}

/** A person's status and data in the agent programme. */
export const PlatformAgentOverview = record(
  {
    status: PlatformAgentStatus,
    eligibility: PlatformAgentEligibility,
    application: ifObject(PlatformAgentApplication),
    level: ifObject(PlatformAgentLevel),
    balance: ifObject(PlatformAgentBalance),
    domain: ifObject(PlatformAgentDomain),
    inviteUrl: textOrNumber.orNull,
    rules: PlatformAgentRules,
    firstOrderRate: number.orNull,
  },
  { keys: snakeCase },
)
export interface PlatformAgentOverview extends ValueOf<typeof PlatformAgentOverview> {}

export type PlatformAgentStage = 'ineligible' | 'eligible' | Exclude<PlatformAgentStatus, 'none'>

/**
 * Eligibility matters only while the status is `none`; after that, the status itself is the stage.
 */
export function stage({ status, eligibility }: PlatformAgentOverview): PlatformAgentStage {
  if (status !== 'none') return status
  return eligibility.eligible ? 'eligible' : 'ineligible'
}

/**
 * Suspended and frozen agents still count as agents, while pending, rejected and revoked ones
 * don't.
 */
export const isAgent = ({ status }: PlatformAgentOverview): boolean =>
  status === 'active' || status === 'suspended' || status === 'frozen'

/**
 * The status alone isn't enough, because an active agent's balance is null if the API sent no
 * object for it.
 */
export const hasLedger = (overview: PlatformAgentOverview): boolean =>
  overview.balance !== null && isAgent(overview)

/** The number of paying friends that are still missing for an application. */
export const missing = ({ paidInvitees, required }: PlatformAgentEligibility): number =>
  Math.max(Math.min(required - paidInvitees, required), 0)

/** The progress towards the application or the next level, from 0 to 1. */
export function progress(towards: PlatformAgentEligibility | PlatformAgentLevel): number {
  // Only an eligibility has `required`, which tells the two records apart. A level without a next
  // one has no `nextLevelMin` and gets the goal 0.
  const goal = 'required' in towards ? towards.required : (towards.nextLevelMin ?? 0)
  // A goal below 1 counts as reached, which also avoids dividing by zero. Otherwise 1 of 3 gives a
  // third, and 5 of 3 is clamped to 1.
  return goal < 1 ? 1 : clamp(towards.paidInvitees / goal)
}

/**
 * An individual rate of 0 also replaces the rate of the level, since `??` passes over only null
 * and undefined.
 */
export const ownRate = ({ rate, rateOverride }: PlatformAgentLevel): number => rateOverride ?? rate

/** The host name of the agent's URL; the whole URL if it can't be parsed. */
export const host = ({ url }: PlatformAgentDomain): string => URL.parse(url)?.hostname || url
