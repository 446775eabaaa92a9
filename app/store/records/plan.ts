import { isObject, type Json } from '../../common/records/json.ts'
import {
  anyJson,
  bigint,
  boolean,
  integer,
  listOf,
  number,
  string,
  type ValueOf,
} from '../../common/records/kind.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../../platform/api.ts'
import { parsePlanBenefits } from './benefits.ts'
import { roundCents } from './money.ts'
import { PlatformPlanPeriod, priceKey } from './period.ts'

/** Reads an object with periods as keys into a map. Invalid values are left out. */
const byPeriod = <T extends Json>(read: (json: Json | undefined) => T | null) =>
  anyJson.through<ReadonlyMap<PlatformPlanPeriod, T>>(
    (json) =>
      new Map(
        PlatformPlanPeriod.names.flatMap((period) => {
          const value = isObject(json) ? read(json[priceKey(period)]) : null
          return value === null ? [] : [[period, value] as const]
        }),
      ),
    (values) =>
      Object.fromEntries(Array.from(values, ([period, value]) => [priceKey(period), value])),
  )

const prices = byPeriod((json) =>
  typeof json === 'number' && json >= 0 && json <= Number.MAX_SAFE_INTEGER
    ? roundCents(json)
    : null,
)

/** Fields that the app doesn't use. They are validated all the same: if they are wrong, the prices may be wrong too. */
const Grouping = record(
  { groupId: number.orNull, groupName: string.orNull, tags: listOf(anyJson).orNull },
  { keys: snakeCase },
)

/** A plan that the service sells. */
export const PlatformPlan = record(
  {
    id: bigint,
    name: string.or(''),
    /** Lines of plain text. */
    benefits: string.through(parsePlanBenefits, (lines) => lines.join('\n')).or([]),
    /** Prices in cents, by period. */
    prices,
    /** The traffic limit in GB. */
    transferEnable: integer.orNull,
    /** The speed limit in Mbps. Below 1 means unlimited. */
    speedLimit: integer.orNull,
    /** The number of devices. Below 1 means unlimited. */
    deviceLimit: integer.orNull,
    /** The API's number for when the traffic is reset, an index of `trafficCaptions`. */
    resetTrafficMethod: integer.orNull,
    /** Whether the plan is on sale. */
    available: boolean,
    /** The periods for which this account can't buy the plan. */
    purchaseRestrictions: byPeriod((json) => (typeof json === 'string' ? json : null)),
  },
  {
    keys: snakeCase,
    names: { benefits: 'content' },
    upgrade(json) {
      Grouping.fromJson(json)
      const isSold = json.show === true && json.sell === true
      return { ...json, prices: json, available: isSold && prices.fromJson(json).size > 0 }
    },
  },
)
export interface PlatformPlan extends ValueOf<typeof PlatformPlan> {}

/** Fetches the plans. With a session, they include that account's purchase restrictions. */
export const plans = (api: PlatformApi, session: string | null): Promise<readonly PlatformPlan[]> =>
  api.request(`${session ? 'user' : 'guest'}/plan/fetch`, listOf(PlatformPlan).fromJson, {
    session,
  })
