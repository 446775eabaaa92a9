/*
 * Looks up the country of an IP address in database files, one for each address family, which are
 * read whole and kept in memory.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Reader } from 'mmdb-lib'
import { type Address, writeAddress } from './address.ts'

/** The country code of an address, in lower case. The databases are loaded at the first call. */
export function countryOf(address: Address): string | undefined {
  const list = (lists[address.bits] ??= open(address.bits === 32 ? 'ipv4' : 'ipv6'))
  // An address that the database doesn't list gives null here, and so undefined in the end.
  const entry = list.get(writeAddress(address)) as { country_code?: string } | null
  return entry?.country_code?.toLowerCase()
}

const lists: Partial<Record<Address['bits'], Reader<never>>> = {}

function open(family: string): Reader<never> {
  const require = createRequire(import.meta.url)
  const { Reader } = require('mmdb-lib') as typeof import('mmdb-lib')
  const file = `@ip-location-db/geo-whois-asn-country-mmdb/geo-whois-asn-country-${family}.mmdb`
  return new Reader(readFileSync(require.resolve(file)))
}
