/** A file by which the core knows where an address or a name belongs. */
export type GeoResource = 'MMDB' | 'ASN' | 'GEOIP' | 'GEOSITE'

const resources = new Map<string, GeoResource>([
  ['mmdb', 'MMDB'],
  ['asn', 'ASN'],
  ['geo-ip', 'GEOIP'],
  ['geoip', 'GEOIP'],
  ['geo-site', 'GEOSITE'],
  ['geosite', 'GEOSITE'],
])

/** Knows the resource by the core's name for it. */
export function geoResourceFromJson(name: string): GeoResource {
  const resource = resources.get(name)
  if (!resource) throw new RangeError('Invalid geo resource')
  return resource
}

/** What an update of it is known by while it runs. */
export const updatingKey = (resource: GeoResource): string => `geo_resource_${resource}`
