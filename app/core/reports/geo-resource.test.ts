/*
 * Checks which names `geoResourceFromJson` accepts.
 */
import { expect, test } from 'vitest'
import { geoResourceFromJson } from './geo-resource.ts'

test('knows geo data by the names that the core has for them', () => {
  expect(['mmdb', 'geo-ip', 'geosite'].map(geoResourceFromJson)).toEqual([
    'MMDB',
    'GEOIP',
    'GEOSITE',
  ])
  // Matching is exact, so the resource's own upper-case name is refused.
  expect(() => geoResourceFromJson('GEOSITE')).toThrow('Invalid geo resource')
})
