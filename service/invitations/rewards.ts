import type { Account } from '../accounts.ts'
import { day } from '../clock.ts'
import type { PaidOrder } from '../news.ts'
import { isFree } from '../plans.ts'

/** The days that an inviter gets for each period of the store, and that period's name in the API. */
export const rules = [
  { sold: 'month_price', period: 'monthly', days: 7 },
  { sold: 'quarter_price', period: 'quarterly', days: 30 },
  { sold: 'half_year_price', period: 'half_yearly', days: 45 },
  { sold: 'year_price', period: 'yearly', days: 90 },
  { sold: 'two_year_price', period: 'two_yearly', days: 180 },
] as const

/** Extra days for a friend's first order. */
export const giftDays = 7

/** Somebody who has registered with another's code. Times are in seconds since the epoch. */
export interface Friend {
  readonly email: string
  readonly inviter: string
  readonly registeredAt: number
  readonly source: 'form' | 'link' | 'agent_domain'
  /** One for each order of a plan, oldest first. */
  readonly rewards: Reward[]
}

export interface Reward {
  readonly tradeNo: string
  readonly period: string
  readonly days: number
  status: 'pending' | 'rewarded' | 'revoked'
  rewardedAt?: number
}

/** Notes the inviter's reward for the order, and adds the gift to the friend's first one. A traffic reset earns nothing. */
export function reward(friend: Friend, account: Account, order: PaidOrder, earnsDays: boolean) {
  const rule = rules.find(({ sold }) => sold === order.period)
  if (!rule) return
  if (friend.rewards.length === 0) extend(account, giftDays)
  const days = earnsDays ? rule.days : 0
  friend.rewards.push({ tradeNo: order.tradeNo, period: rule.period, days, status: 'pending' })
}

/** Adds the pending days to the inviter's plan, if it has an end. */
export function grantWaiting(inviter: Account, friends: readonly Friend[], now: number): void {
  if (endOfPlan(inviter) <= now) return
  for (const reward of friends.flatMap(({ rewards }) => rewards)) {
    if (reward.status !== 'pending') continue
    extend(inviter, reward.days)
    reward.status = 'rewarded'
    reward.rewardedAt = now
  }
}

/** Takes back whatever the order has brought either of them. */
export function revoke(friend: Friend, account: Account, inviter: Account, order: PaidOrder) {
  const reward = friend.rewards.find(({ tradeNo }) => tradeNo === order.tradeNo)
  if (!reward) return
  if (reward === friend.rewards[0]) extend(account, -giftDays)
  if (reward.status === 'rewarded') extend(inviter, -reward.days)
  reward.status = 'revoked'
}

export const daysOf = (rewards: readonly Reward[]): number =>
  rewards.reduce((sum, { days }) => sum + days, 0)

/** The rewards that no refund has taken back. */
export const standing = ({ rewards }: Friend): Reward[] =>
  rewards.filter(({ status }) => status !== 'revoked')

/** When the plan ends; 0 for accounts whose plan can't be extended: none, the free one, or one without an end. */
const endOfPlan = ({ plan }: Account): number => (plan && !isFree(plan) && plan.expiresAt) || 0

function extend(account: Account, days: number): void {
  const end = endOfPlan(account)
  if (account.plan && end > 0) account.plan.expiresAt = end + days * day
}
