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

/** The plan that a person needs for a line which theirs doesn't include. */
const PlatformLinePlan = record(
  { planId: bigint, planName: string.or(''), tag: string.orNull },
  { keys: snakeCase },
)
export interface PlatformLinePlan extends ValueOf<typeof PlatformLinePlan> {}

/** What the service tells people of a line. */
const PlatformLine = record(
  {
    /** Stays when the line gets another name. Empty when it has none. */
    key: string.or(''),
    /** That of the proxy in the core's configuration. */
    name: string,
    displayName: string.orNull,
    /** In capital letters. */
    countryCode: string.through(
      (code) => code.toUpperCase(),
      (code) => code,
    ).orNull,
    countryName: string.orNull,
    /** Whether it leads over another place. */
    relay: anyJson
      .through(
        (kind) => kind === 'relay',
        (relay) => relay && 'relay',
      )
      .or(false),
    relayLabel: string.orNull,
    tag: string.or(''),
    /** How many times its traffic is counted. */
    rate: number.or(1),
    /** That of the plan which it belongs to. */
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
  /** How it is with the plan. */
  readonly status: string
  readonly lines: readonly PlatformLine[]
  /** That of the account's plan. */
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

/** Whether a plan that is renewed opens its lines again. */
export const renews = ({ status }: PlatformLineCatalog): boolean =>
  status === 'expired' || status === 'exhausted'

/** A tag says what a plan adds to the person's own: it is left out for the lines of lesser plans. */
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
