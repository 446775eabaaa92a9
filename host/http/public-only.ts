import dns from 'node:dns'
import { isIPv6, type LookupFunction } from 'node:net'
import { isPrivateHost } from '../../device/private-host.ts'
import { httpFailure } from './failure.ts'

/** Throws for a URL that is not https, or whose host is a private address. */
export function requirePublic({ protocol, hostname }: URL): void {
  if (protocol !== 'https:' || isPrivateHost(hostname)) throw httpFailure('unknown', notPublic())
}

/** A DNS lookup that finds public addresses only. Sockets use it, so a name can't change between check and use. */
export const lookUpPublic: LookupFunction = (name, options, answer) =>
  dns.lookup(name, { ...options, all: true }, (error, all) => {
    const found = error ? [] : all.filter(({ address }) => isPublic(address))
    const [first] = found
    if (!first) answer(error ?? notPublic(), [])
    else answer(null, options.all ? found : first.address, first.family)
  })

/** Of IPv6, only global addresses and those of NAT64 are public. */
const isPublic = (address: string) =>
  isIPv6(address) ? /^([23][\da-f]{3}:|64:ff9b::)/.test(address) : !isPrivateHost(address)

const notPublic = () => new Error('Not a public https server')
