import { oneOf, type ValueOf } from '../../common/records/kind.ts'

/** The billing period of a plan. A traffic reset is bought in the same way, so it is one of them. */
export const PlatformPlanPeriod = oneOf({
  month: 'month_price',
  quarter: 'quarter_price',
  halfYear: 'half_year_price',
  year: 'year_price',
  twoYear: 'two_year_price',
  threeYear: 'three_year_price',
  onetime: 'onetime_price',
  resetTraffic: 'reset_price',
})
export type PlatformPlanPeriod = ValueOf<typeof PlatformPlanPeriod>

/** The API's name for a period: the key of its price in a plan, and its value in an order. */
export const priceKey = (period: PlatformPlanPeriod): string =>
  PlatformPlanPeriod.toJson(period) as string

export const monthsOf = (period: PlatformPlanPeriod): number | null => months[period]

const months = {
  month: 1,
  quarter: 3,
  halfYear: 6,
  year: 12,
  twoYear: 24,
  threeYear: 36,
  onetime: null,
  resetTraffic: null,
}
