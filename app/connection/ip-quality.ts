import { seconds } from '../common/date-time.ts'
import { boolean, integer, oneOf, string, type ValueOf } from '../common/records/kind.ts'
import { record, snakeCase } from '../common/records/record.ts'
import { jsonText } from '../database/columns.ts'
import { Table } from '../database/table.ts'

/** The hosts of public services that rate the quality of IP addresses. */
const ipQualityHosts = {
  identMe: 'ident.me',
  ipApiCom: 'ip-api.com',
  ipQuery: 'api.ipquery.io',
  ipLocate: 'iplocate.io',
  proxyCheck: 'proxycheck.io',
  ipApiIs: 'api.ipapi.is',
}
export const IpQualitySource = oneOf(Object.keys(ipQualityHosts) as (keyof typeof ipQualityHosts)[])
export type IpQualitySource = ValueOf<typeof IpQualitySource>

export const IpType = oneOf(['residential', 'mobile', 'business', 'hosting'])
export type IpType = ValueOf<typeof IpType>

/** The rating of an IP address by a public service. */
export const IpQuality = record({
  ip: string,
  source: IpQualitySource,
  type: IpType,
  organization: string.orNull,
  asn: integer.orNull,
  isProxy: boolean.or(false),
  isVpn: boolean.or(false),
  isTor: boolean.or(false),
  isAbuser: boolean.or(false),
})
export interface IpQuality extends ValueOf<typeof IpQuality> {}

const row = record(
  { ip: string, quality: jsonText(IpQuality), checkedAt: seconds },
  { keys: snakeCase },
)
export interface IpQualityRecord extends ValueOf<typeof row> {}

/** The latest rating of each IP address. */
export const ipQualitiesTable = new Table<IpQualityRecord>('ip_qualities', row, ['ip'])
