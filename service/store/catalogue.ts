import type { Account } from '../accounts.ts'
import { gigabyte, isFree, type Plan, plans, statusOf } from '../plans.ts'

/** How many days each period lasts. A traffic reset is bought like one. */
export const periods = {
  month_price: 30,
  quarter_price: 90,
  half_year_price: 180,
  year_price: 365,
  two_year_price: 730,
  reset_price: 0,
}
export type Period = keyof typeof periods

export interface Ware extends Plan {
  /** In cents, by period. */
  readonly prices: Readonly<Partial<Record<Period, number>> & { year_price: number }>
  /** In Mbps. */
  readonly speedLimit: number | null
}

export const wares: readonly Ware[] = [
  {
    ...plans.basic,
    speedLimit: 100,
    prices: {
      month_price: 1500,
      quarter_price: 4000,
      half_year_price: 7600,
      year_price: 14_400,
      reset_price: 800,
    },
  },
  {
    ...plans.premium,
    speedLimit: 500,
    prices: {
      month_price: 2500,
      quarter_price: 6900,
      year_price: 24_000,
      two_year_price: 43_200,
      reset_price: 1200,
    },
  },
  {
    ...plans.ultimate,
    speedLimit: null,
    prices: {
      month_price: 4490,
      quarter_price: 12_600,
      half_year_price: 24_000,
      year_price: 43_200,
    },
  },
]

export const wareWithId = (id: unknown): Ware | undefined => wares.find((ware) => ware.id === id)

/** Why the account may not buy the plan; undefined when it may. */
export function restriction(account: Account, ware: Ware, period: string, now: number) {
  const held = account.plan
  const holdsIt = held?.id === ware.id && statusOf(account, now) !== 'expired'
  if (period === 'reset_price')
    return holdsIt ? undefined : 'Only the traffic of your present plan can be reset.'
  if (held && !isFree(held) && held.expiresAt === null) return 'Your plan never ends.'
  if (period === 'two_year_price' && !holdsIt)
    return 'Two years are for those who have this plan already.'
}

/** The plan as the API answers with it. */
export const describeWare = (ware: Ware) => ({
  id: ware.id,
  name: ware.name,
  content: `<ul><li>${ware.traffic / gigabyte} GB a month</li><li>Lines in every region</li></ul>`,
  show: true,
  sell: true,
  transfer_enable: ware.traffic / gigabyte,
  device_limit: ware.deviceLimit ?? 0,
  speed_limit: ware.speedLimit,
  reset_traffic_method: 1,
  ...ware.prices,
})

export interface Coupon {
  readonly code: string
  readonly cents?: number
  readonly percent?: number
  readonly isExpired?: boolean
}

export const coupons: readonly Coupon[] = [
  { code: 'WELCOME', cents: 500 },
  { code: 'SAVE20', percent: 20 },
  { code: 'SUMMER', percent: 50, isExpired: true },
]

/** The methods of payment: one leads to the cashier by a link, the other by a code to scan. */
export const methods = [
  {
    id: 1,
    name: 'Bank card',
    icon: '/assets/payment-icons/bank-card.svg',
    by: 'link',
    perMille: 25,
    fixed: 20,
  },
  {
    id: 2,
    name: 'Wallet code',
    icon: '/assets/payment-icons/crypto.svg',
    by: 'code',
    perMille: 0,
    fixed: 0,
  },
]

export const methodWithId = (id: unknown) => methods.find((method) => method.id === id)

export const yuan = (cents: number): string => `¥${(cents / 100).toFixed(2)}`
