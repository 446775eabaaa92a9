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

/** What an object holds under the keys of the periods, as far as it can be read. */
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

/** Of no use to the app. Still, an answer that gets them wrong is not to be trusted with prices. */
const Grouping = record(
  { groupId: number.orNull, groupName: string.orNull, tags: listOf(anyJson).orNull },
  { keys: snakeCase },
)

/** What the service sells. */
export const PlatformPlan = record(
  {
    id: bigint,
    name: string.or(''),
    /** Text, whatever it looks like. */
    benefits: string.through(parsePlanBenefits, (lines) => lines.join('\n')).or([]),
    /** In cents. */
    prices,
    /** In GB. */
    transferEnable: integer.orNull,
    /** In Mbps; no limit below 1. */
    speedLimit: integer.orNull,
    /** No limit below 1. */
    deviceLimit: integer.orNull,
    /** By the service's number for it: when the traffic is counted from zero again. */
    resetTrafficMethod: integer.orNull,
    /** Whether it may be offered. */
    available: boolean,
    /** The periods for which this account may not buy it. */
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

/** With a session, the plans tell what that account may not buy. */
export const plans = (api: PlatformApi, session: string | null): Promise<readonly PlatformPlan[]> =>
  api.request(`${session ? 'user' : 'guest'}/plan/fetch`, listOf(PlatformPlan).fromJson, {
    session,
  })
