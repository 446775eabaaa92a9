import { fromSeconds, seconds } from '../common/date-time.ts'
import { isList, isObject, type Json } from '../common/records/json.ts'
import {
  anyJson,
  integer,
  listOf,
  string,
  UnreadableError,
  type ValueOf,
} from '../common/records/kind.ts'
import { isTrue, nameOr } from '../common/records/lenient-kinds.ts'
import { record, snakeCase } from '../common/records/record.ts'
import type { PlatformPlanPeriod } from '../store/records/period.ts'

// The API's records of invitations. An invalid or implausible number counts as 0.

const count = anyJson.through(countOf, (value) => value).or(0)
const time = anyJson.through(timeOf, seconds.orNull.toJson)

/** The API's names for periods in invitations, which differ from those in the store. */
const periods = new Map<Json | undefined, PlatformPlanPeriod>([
  ['monthly', 'month'],
  ['quarterly', 'quarter'],
  ['half_yearly', 'halfYear'],
  ['yearly', 'year'],
  ['two_yearly', 'twoYear'],
  ['three_yearly', 'threeYear'],
])
const platformInvitePeriod = (word: Json | undefined) => periods.get(word) ?? null

/** The number of days that the inviter gets when a friend buys a plan for this period. */
export type PlatformInviteRule = { readonly period: PlatformPlanPeriod; readonly days: number }

const PlatformInviteStats = record(
  { invited: count, paid: count, grantedDays: count, pendingDays: count },
  { keys: snakeCase },
)
export interface PlatformInviteStats extends ValueOf<typeof PlatformInviteStats> {}

export const PlatformInviteOverview = record(
  {
    enabled: isTrue,
    code: string.or(''),
    link: string.or(''),
    rules: anyJson.through(rulesOf, (rules) => rules),
    /** The extra days for the friend's first order. Below 1 means none. */
    inviteeBonusDays: count,
    stats: anyJson.through(
      (json) => PlatformInviteStats.fromJson(isObject(json) ? json : {}),
      PlatformInviteStats.toJson,
    ),
  },
  { keys: snakeCase },
)
export interface PlatformInviteOverview extends ValueOf<typeof PlatformInviteOverview> {}

/** The rule with the most days; the first of several. */
export const topRule = ({ rules }: PlatformInviteOverview): PlatformInviteRule | undefined =>
  rules.toSorted((one, other) => other.days - one.days)[0]

/** An invited friend, with the inviter's reward. */
const PlatformInviteRecord = record(
  {
    email: string.or(''),
    status: nameOr('registered', ['registered', 'rewarded', 'pending', 'revoked']),
    registeredAt: time,
    period: anyJson.through(platformInvitePeriod, (period) => period),
    days: count,
    rewardedAt: time,
  },
  { keys: snakeCase },
)
export interface PlatformInviteRecord extends ValueOf<typeof PlatformInviteRecord> {}
export type PlatformInviteRecordStatus = PlatformInviteRecord['status']

export const PlatformInviteRecordPage = record(
  { items: listOf(PlatformInviteRecord), total: count },
  { names: { items: 'data' } },
)

export type PlatformInviteRecordFilter = 'all' | 'rewarded' | 'registered'

export const matches = (filter: PlatformInviteRecordFilter, { status }: PlatformInviteRecord) =>
  filter === 'all' || filter === status

const numberOf = (json: Json | undefined): number =>
  typeof json === 'number' || typeof json === 'bigint' ? integer.fromJson(json) : 0

function countOf(json: Json | undefined): number {
  const count = numberOf(json)
  return Number.isSafeInteger(count) ? count : 0
}

/** Reads a time; null if it is missing. Throws if it is too large for a `Date`. */
function timeOf(json: Json): Date | null {
  const time = numberOf(json)
  if (time > 8.64e12) throw new UnreadableError('a time')
  return time > 0 ? fromSeconds(time) : null
}

/** Reads the rules. Those with an unknown period or without days are left out. */
function rulesOf(json: Json): readonly PlatformInviteRule[] {
  return (isList(json) ? json : []).filter(isObject).flatMap((rule) => {
    const [period, days] = [platformInvitePeriod(rule.period), countOf(rule.days)]
    return period && days >= 1 ? [{ period, days }] : []
  })
}
