import type { JsonObject } from '../../common/records/json.ts'
import { PlatformAgentOverview } from '../records/overview.ts'

/** An overview with the API's required fields only. The parameters add or override fields of the API's answer. */
export const overviewWith = (
  fields: JsonObject = {},
  rules: JsonObject = {},
  withdraw: JsonObject = {},
) =>
  PlatformAgentOverview.fromJson({
    eligibility: { paid_invitees: 1, required: 3 },
    rules: {
      first_order_rate: 30,
      confirm_days: 7,
      levels: [],
      withdraw: {
        min_amount: 10_000,
        cny_per_usdt: '7.20',
        free_fee_amount: 20_000,
        fee_usdt: '1',
        inactive_address_fee_usdt: '2',
        ...withdraw,
      },
      ...rules,
    },
    ...fields,
  })
