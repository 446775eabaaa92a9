/** A database file that maps addresses or domains to countries, networks or categories. */
export type GeoResource = 'MMDB' | 'ASN' | 'GEOIP' | 'GEOSITE'

const resources = new Map<string, GeoResource>([
  ['mmdb', 'MMDB'],
  ['asn', 'ASN'],
  ['geo-ip', 'GEOIP'],
  ['geoip', 'GEOIP'],
  ['geo-site', 'GEOSITE'],
  ['geosite', 'GEOSITE'],
])

/** The resource for a name that the core uses. */
export function geoResourceFromJson(name: string): GeoResource {
  const resource = resources.get(name)
  if (!resource) throw new RangeError('Invalid geo resource')
  return resource
}

/** The key of a running update in `updatingKeysProvider`. */
export const updatingKey = (resource: GeoResource): string => `geo_resource_${resource}`
