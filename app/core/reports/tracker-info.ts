import { dateTime } from '../../common/date-time.ts'
import { isList, isObject, type Json } from '../../common/records/json.ts'
import { boolean, integer, listOf, string, type ValueOf } from '../../common/records/kind.ts'
import { record } from '../../common/records/record.ts'
import { DnsMode } from '../../settings/dns.ts'

/** Where a connection comes from and goes to. */
export const Metadata = record({
  uid: integer.or(0),
  network: string.or(''),
  sourceIP: string.or(''),
  sourcePort: string.or(''),
  destinationIP: string.or(''),
  destinationPort: string.or(''),
  host: string.or(''),
  dnsMode: DnsMode.orNull,
  process: string.or(''),
  processPath: string.or(''),
  remoteDestination: string.or(''),
  sourceGeoIP: listOf(string).or([]),
  destinationGeoIP: listOf(string).or([]),
  destinationIPASN: string.or(''),
  sourceIPASN: string.or(''),
  specialRules: string.or(''),
  specialProxy: string.or(''),
  mitm: boolean.or(false),
  mitmRefused: boolean.or(false),
})
export interface Metadata extends ValueOf<typeof Metadata> {}

/** A connection through the core. */
export const TrackerInfo = record({
  id: string,
  upload: integer.or(0),
  download: integer.or(0),
  start: dateTime,
  metadata: Metadata,
  /** From the proxy that carries the traffic to the group that the rule names. */
  chains: listOf(string),
  rule: string,
  rulePayload: string,
  downloadSpeed: integer.orNull,
  uploadSpeed: integer.orNull,
})
export interface TrackerInfo extends ValueOf<typeof TrackerInfo> {}

/** Parses the connections in the core's answer; empty if it contains no list. */
export function trackerInfosOf(answer: Json): TrackerInfo[] {
  const connections = isObject(answer) ? answer.connections : undefined
  return isList(connections) ? connections.filter(isObject).map(TrackerInfo.fromJson) : []
}
