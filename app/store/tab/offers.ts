import { sameContent } from '../../common/records/same-content.ts'
import { monthsOf, type PlatformPlanPeriod } from '../records/period.ts'
import type { PlatformPlan } from '../records/plan.ts'

/** A plan for one period, with its price. */
export interface StoreOffer {
  readonly plan: PlatformPlan
  readonly period: PlatformPlanPeriod
  readonly months: number
  /** The price in cents. */
  readonly price: number
  /** Whether this account can't buy the offer. */
  readonly restricted: boolean
}

/** The plans with the same id, and their offers, the shortest period first. */
export interface Tier {
  readonly key: bigint
  readonly plans: readonly [PlatformPlan, ...PlatformPlan[]]
  readonly offers: readonly StoreOffer[]
}

const offeredPeriods = ['month', 'quarter', 'halfYear', 'year', 'twoYear'] as const

export function tiersOf(plans: readonly PlatformPlan[]): readonly Tier[] {
  const sold = plans.filter(({ available }) => available)
  return Array.from(
    Map.groupBy(sold, ({ id }) => id),
    ([key, plans]) => ({
      key,
      plans: plans as [PlatformPlan, ...PlatformPlan[]],
      offers: offeredPeriods.flatMap((period) => plans.flatMap((plan) => offerOf(plan, period))),
    }),
  )
}

function offerOf(plan: PlatformPlan, period: PlatformPlanPeriod): StoreOffer[] {
  const [price, months] = [plan.prices.get(period), monthsOf(period)]
  if (price === undefined || months === null) return []
  return [{ plan, period, months, price, restricted: plan.purchaseRestrictions.has(period) }]
}

/** The offer for the picked period, or else the first that isn't restricted. If all are restricted, the first. */
export function chosenOffer(
  { offers }: Tier,
  picked: PlatformPlanPeriod | null,
): StoreOffer | undefined {
  const open = offers.filter(({ restricted }) => !restricted)
  return open.find(({ period }) => period === picked) ?? open[0] ?? offers[0]
}

/** The offer with the longest period; undefined if there is only one. */
export function bestValue({ offers }: Tier): StoreOffer | undefined {
  const most = offers.at(-1)?.months ?? 0
  return offers.length > 1 && most > 1 ? offers.find(({ months }) => months === most) : undefined
}

/** Whether there are several offers, and the monthly price never rises with the period. */
export const longerIsCheaper = ({ offers }: Tier): boolean =>
  offers.length > 1 &&
  offers.every(({ price, months }, index) => {
    const before = offers[index - 1]
    return !before || price * before.months <= before.price * months
  })

export const sameBenefits = ({ plans }: Tier): boolean =>
  plans.every((plan) => sameContent(benefitsOf(plan), benefitsOf(plans[0])))

const benefitsOf = (plan: PlatformPlan) => [
  plan.benefits,
  plan.transferEnable,
  plan.deviceLimit,
  plan.speedLimit,
  plan.resetTrafficMethod,
]
