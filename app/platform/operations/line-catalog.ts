import { isObject, type Json } from '../../common/records/json.ts'
import {
  anyJson,
  bigint,
  integer,
  listOf,
  number,
  string,
  type ValueOf,
} from '../../common/records/kind.ts'
import { record, snakeCase } from '../../common/records/record.ts'
import type { PlatformApi } from '../api.ts'

/** The plan that unlocks a line. */
const PlatformLinePlan = record(
  { planId: bigint, planName: string.or(''), tag: string.orNull },
  { keys: snakeCase },
)
export interface PlatformLinePlan extends ValueOf<typeof PlatformLinePlan> {}

/** The service's description of a line. */
const PlatformLine = record(
  {
    /** Identifies the line, also after it was renamed; empty when missing. */
    key: string.or(''),
    /** The name of its proxy in the core's configuration. */
    name: string,
    displayName: string.orNull,
    /** In upper case. */
    countryCode: string.through(
      (code) => code.toUpperCase(),
      (code) => code,
    ).orNull,
    countryName: string.orNull,
    /** Whether the line goes through a relay server. */
    relay: anyJson
      .through(
        (kind) => kind === 'relay',
        (relay) => relay && 'relay',
      )
      .or(false),
    relayLabel: string.orNull,
    tag: string.or(''),
    /** The factor by which its traffic counts against the plan. */
    rate: number.or(1),
    /** The rank of the plan that includes the line. */
    rank: integer.orNull,
    unlock: anyJson
      .through<PlatformLinePlan | null>(
        (json) =>
          isObject(json) && isNumber(json.plan_id) ? PlatformLinePlan.fromJson(json) : null,
        (plan) => plan && PlatformLinePlan.toJson(plan),
      )
      .or(null),
  },
  { keys: snakeCase, names: { relay: 'kind' } },
)
export interface PlatformLine extends ValueOf<typeof PlatformLine> {}

const isNumber = (json: Json | undefined): json is number | bigint =>
  typeof json === 'number' || typeof json === 'bigint'

/** All lines of the service, also those that the account's plan doesn't include. */
export interface PlatformLineCatalog {
  /** The plan's status, such as "active" or "expired". */
  readonly status: string
  readonly lines: readonly PlatformLine[]
  /** The rank of the account's plan. */
  readonly rank: number | null
}

const Answer = record({
  status: string.or('active'),
  lines: listOf(PlatformLine),
  current: anyJson.or(null),
})

export function readLineCatalog(json: Json): PlatformLineCatalog {
  const { current, ...catalog } = Answer.fromJson(json)
  const rank = isObject(current) && isNumber(current.rank) ? integer.fromJson(current.rank) : null
  return { ...catalog, rank }
}

/** Whether renewing the plan unlocks its lines. */
export const renews = ({ status }: PlatformLineCatalog): boolean =>
  status === 'expired' || status === 'exhausted'

/** Whether to show a line's tag, which names the plan. Lines of lower plans than the person's show none. */
export const showsTag = ({ rank }: PlatformLineCatalog, line: PlatformLine): boolean =>
  line.tag !== '' && (rank === null || line.rank === null || line.rank >= rank)

export const lineNamed = ({ lines }: PlatformLineCatalog, name: string): PlatformLine | undefined =>
  lines.find((line) => line.name === name)

export const lineKeyed = ({ lines }: PlatformLineCatalog, key: string): PlatformLine | undefined =>
  key === '' ? undefined : lines.find((line) => line.key === key)

export const lineCatalog = (
  api: PlatformApi,
  session: string,
  signal?: AbortSignal,
): Promise<PlatformLineCatalog> =>
  api.request('user/app/catalog', readLineCatalog, { session, signal })
