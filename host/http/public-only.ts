import { isIPv6 } from 'node:net'
import { isPrivateHost } from '../../device/private-host.ts'
import { httpFailure } from './failure.ts'
import type { Addresses } from './happy-eyeballs.ts'

/** Throws for a URL that is not https, or whose host is a private address. */
export function requirePublic({ protocol, hostname }: URL): void {
  if (protocol !== 'https:' || isPrivateHost(hostname)) throw httpFailure('unknown', notPublic())
}

/** Selects the public addresses of a host. Sockets connect to these, so a name can't change between check and use. */
export function selectPublic(addresses: Addresses): Addresses {
  const [first, ...others] = addresses.filter(isPublic)
  if (!first) throw notPublic()
  return [first, ...others]
}

/** Of IPv6, only global addresses and those of NAT64 are public. */
const isPublic = (address: string) =>
  isIPv6(address) ? /^([23][\da-f]{3}:|64:ff9b::)/.test(address) : !isPrivateHost(address)

const notPublic = () => new Error('Not a public https server')
