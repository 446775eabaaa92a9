import { dateTime } from '../../common/date-time.ts'
import {
  anyJson,
  boolean,
  integer,
  listOf,
  oneOf,
  string,
  type ValueOf,
} from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'

/** What caused a DNS query of the core. */
export const DnsQueryInitiator = oneOf(['app', 'rule', 'direct', 'proxy', 'other'])
export type DnsQueryInitiator = ValueOf<typeof DnsQueryInitiator>

/** A DNS query of the core. */
export const DnsQuery = record({
  domain: string,
  type: string,
  /** Null when missing or unknown to this version. */
  initiator: anyJson.through<DnsQueryInitiator | null>(
    (json) => DnsQueryInitiator.names.find((name) => name === json) ?? null,
    (initiator) => initiator,
  ),
  upstream: string.or(''),
  cached: boolean.or(false),
  answers: listOf(string).or([]),
  rcode: string.or(''),
  error: string.or(''),
  /** In milliseconds. */
  delay: integer.or(0),
  time: dateTime,
})
export interface DnsQuery extends ValueOf<typeof DnsQuery> {}
