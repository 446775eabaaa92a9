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

// What the service tells of invitations. A figure that is no number, or can't be right, counts as none.

const count = anyJson.through(countOf, (value) => value).or(0)
const time = anyJson.through(timeOf, seconds.orNull.toJson)

/** The words for them are others than the store's. */
const periods = new Map<Json | undefined, PlatformPlanPeriod>([
  ['monthly', 'month'],
  ['quarterly', 'quarter'],
  ['half_yearly', 'halfYear'],
  ['yearly', 'year'],
  ['two_yearly', 'twoYear'],
  ['three_yearly', 'threeYear'],
])
const platformInvitePeriod = (word: Json | undefined) => periods.get(word) ?? null

/** When a friend buys a plan of this period, the inviter gets so many days. */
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
    /** What the friend's first order gets; none when it is below 1. */
    inviteeBonusDays: count,
    stats: anyJson.through(
      (json) => PlatformInviteStats.fromJson(isObject(json) ? json : {}),
      PlatformInviteStats.toJson,
    ),
  },
  { keys: snakeCase },
)
export interface PlatformInviteOverview extends ValueOf<typeof PlatformInviteOverview> {}

/** The first of those that give the most days. */
export const topRule = ({ rules }: PlatformInviteOverview): PlatformInviteRule | undefined =>
  rules.toSorted((one, other) => other.days - one.days)[0]

/** One friend, and what they have earned the inviter. */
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

/** One that no date can hold makes the whole answer unreadable. */
function timeOf(json: Json): Date | null {
  const time = numberOf(json)
  if (time > 8.64e12) throw new UnreadableError('a time')
  return time > 0 ? fromSeconds(time) : null
}

/** Without those of a period that the app doesn't know, and those that give nothing. */
function rulesOf(json: Json): readonly PlatformInviteRule[] {
  return (isList(json) ? json : []).filter(isObject).flatMap((rule) => {
    const [period, days] = [platformInvitePeriod(rule.period), countOf(rule.days)]
    return period && days >= 1 ? [{ period, days }] : []
  })
}
