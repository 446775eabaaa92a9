/*
 * Checks how a plan's prices become offers, and which of them is chosen, marked as the best value
 * or called cheaper, with 'month' as the picked period throughout.
 */
import { expect, test } from 'vitest'
import type { JsonObject } from '../../common/records/json.ts'
import { PlatformPlan } from '../records/plan.ts'
import { bestValue, chosenOffer, longerIsCheaper, tiersOf } from './offers.ts'

const restricting = (...keys: string[]) => ({
  purchase_restrictions: Object.fromEntries(keys.map((key) => [key, 'No'])),
})
/**
 * Longer is cheaper here: 15,000 for a year is less than 12 × 1500 = 18,000. With 3000 a quarter
 * it isn't, as a year would then cost 12,000.
 */
const two = { month_price: 1500, year_price: 15_000 }

test.for<[string, JsonObject, unknown[]]>([
  ['a month and a year', two, ['month', 'year', true]],
  [
    'a year that costs more',
    { quarter_price: 3000, year_price: 15_000 },
    ['quarter', 'year', false],
  ],
  ['one period', { year_price: 15_000 }, ['year', undefined, false]],
  ['a restricted month', { ...two, ...restricting('month_price') }, ['year', 'year', true]],
  [
    'only restricted periods',
    { ...two, ...restricting('month_price', 'year_price') },
    ['month', 'year', true],
  ],
  [
    'none that is offered',
    { three_year_price: 1, onetime_price: 1 },
    [undefined, undefined, false],
  ],
])(
  'a plan with %s: what is chosen, the best value, whether longer is cheaper',
  ([, prices, expected]) => {
    // `plan` is spread last, so the first one isn't sold. It must not make a tier, which is why
    // `others` is empty.
    const plans = [{ id: 1, sell: false }, { id: 2 }].map((plan) =>
      PlatformPlan.fromJson({ show: true, sell: true, ...prices, ...plan }),
    )
    const [tier, ...others] = tiersOf(plans)
    expect(others).toEqual([])
    // The tier exists even without offers. Restricted offers are passed over in choosing if
    // another is open, yet they still count for the other two results.
    expect([
      chosenOffer(tier!, 'month')?.period,
      bestValue(tier!)?.period,
      longerIsCheaper(tier!),
    ]).toEqual(expected)
  },
)
