import type { Account } from './accounts.ts'
import { day, hour } from './clock.ts'

/** A plan that people can buy. The store has the prices. */
export interface Plan {
  readonly id: number
  readonly name: string
  /** Unlocks the lines of this rank and below. The free plan has 0. */
  readonly rank: number
  /** Bytes from one traffic reset to the next. */
  readonly traffic: number
  /** Null for any number. */
  readonly deviceLimit: number | null
}

/** A plan as an account holds it. Its times are in seconds since the epoch. */
export interface HeldPlan extends Pick<Plan, 'id' | 'name' | 'traffic'> {
  used: number
  /** Null for never. */
  expiresAt: number | null
  resetsAt?: number
}

export const gigabyte = 2 ** 30

/** Lowest first. */
export const plans = {
  free: { id: 4, name: 'Free', rank: 0, traffic: gigabyte, deviceLimit: 1 },
  basic: { id: 2, name: 'Basic', rank: 1, traffic: 100 * gigabyte, deviceLimit: 2 },
  premium: { id: 1, name: 'Premium', rank: 2, traffic: 300 * gigabyte, deviceLimit: 4 },
  ultimate: { id: 3, name: 'Ultimate', rank: 3, traffic: 1000 * gigabyte, deviceLimit: null },
} as const satisfies Record<string, Plan>

export const planWithId = (id: unknown): Plan | undefined =>
  Object.values(plans).find((plan) => plan.id === id)

/** Replaces the account's plan. None of the new plan's traffic is used yet. */
export function givePlan(
  account: Account,
  plan: Plan,
  now: number,
  expiresAt: number | null,
): HeldPlan {
  const { id, name, traffic, deviceLimit } = plan
  // The service's day begins at midnight in UTC+8.
  const resetsAt = isFree(plan) ? now - ((now + 8 * hour) % day) + day : now + cycleOf(plan)
  account.deviceLimit = deviceLimit
  account.plan = { id, name, traffic, used: 0, expiresAt, resetsAt }
  return account.plan
}

export const isFree = ({ id }: Pick<Plan, 'id'>): boolean => id === plans.free.id

/** Seconds from one reset of the traffic to the next. */
export const cycleOf = (plan: Pick<Plan, 'id'>): number => (isFree(plan) ? day : 30 * day)

export function statusOf({ plan }: Account, now: number) {
  if (!plan) return 'no_subscription'
  if (plan.expiresAt !== null && now >= plan.expiresAt) return 'expired'
  return plan.used < plan.traffic ? 'active' : 'exhausted'
}
