import type { PlatformLine } from '../../../platform/operations/line-catalog.ts'

/** A line of the service's catalogue with nothing but its name and the given fields. */
export const listedLine = (name: string, told: Partial<PlatformLine> = {}): PlatformLine => ({
  name,
  displayName: null,
  countryCode: null,
  countryName: null,
  relay: false,
  relayLabel: null,
  tag: '',
  key: '',
  rank: null,
  rate: 1,
  unlock: null,
  ...told,
})
