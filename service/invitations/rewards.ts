import type { Account } from '../accounts.ts'
import { day } from '../clock.ts'
import type { PaidOrder } from '../news.ts'
import { isFree } from '../plans.ts'

/** What an inviter gets for each period of the store, and the word by which an app is told that period. */
export const rules = [
  { sold: 'month_price', period: 'monthly', days: 7 },
  { sold: 'quarter_price', period: 'quarterly', days: 30 },
  { sold: 'half_year_price', period: 'half_yearly', days: 45 },
  { sold: 'year_price', period: 'yearly', days: 90 },
  { sold: 'two_year_price', period: 'two_yearly', days: 180 },
] as const

/** What a friend's first order gets beyond its own time. */
export const giftDays = 7

/** Somebody who has registered with another's code. Times are in seconds since the epoch. */
export interface Friend {
  readonly email: string
  readonly inviter: string
  readonly registeredAt: number
  readonly source: 'form' | 'link' | 'agent_domain'
  /** One for each plan that they have bought, oldest first. */
  readonly rewards: Reward[]
}

export interface Reward {
  readonly tradeNo: string
  readonly period: string
  readonly days: number
  status: 'pending' | 'rewarded' | 'revoked'
  rewardedAt?: number
}

/** Notes what the order earns the inviter, and gives the friend the gift with their first. A reset of traffic is no plan. */
export function reward(friend: Friend, account: Account, order: PaidOrder, earnsDays: boolean) {
  const rule = rules.find(({ sold }) => sold === order.period)
  if (!rule) return
  if (friend.rewards.length === 0) extend(account, giftDays)
  const days = earnsDays ? rule.days : 0
  friend.rewards.push({ tradeNo: order.tradeNo, period: rule.period, days, status: 'pending' })
}

/** Adds the days that wait, if the inviter has a plan that they can lengthen. */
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

/** Zero where there is no end to put off: without a plan, with the free one, with one for ever. */
const endOfPlan = ({ plan }: Account): number => (plan && !isFree(plan) && plan.expiresAt) || 0

function extend(account: Account, days: number): void {
  const end = endOfPlan(account)
  if (account.plan && end > 0) account.plan.expiresAt = end + days * day
}
