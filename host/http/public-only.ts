import dns from 'node:dns'
import { isIPv6, type LookupFunction } from 'node:net'
import { isPrivateHost } from '../../device/private-host.ts'
import { httpFailure } from './failure.ts'

/** Fails for what is no public https server, as far as its address tells. */
export function requirePublic({ protocol, hostname }: URL): void {
  if (protocol !== 'https:' || isPrivateHost(hostname)) throw httpFailure('unknown', notPublic())
}

/** Asked by the connection itself, so that a name can't lead elsewhere a moment after it was checked. */
export const lookUpPublic: LookupFunction = (name, options, answer) =>
  dns.lookup(name, { ...options, all: true }, (error, all) => {
    const found = error ? [] : all.filter(({ address }) => isPublic(address))
    const [first] = found
    if (!first) answer(error ?? notPublic(), [])
    else answer(null, options.all ? found : first.address, first.family)
  })

/** Of IPv6 the global addresses, and those by which a network without IPv4 reaches the rest. */
const isPublic = (address: string) =>
  isIPv6(address) ? /^([23][\da-f]{3}:|64:ff9b::)/.test(address) : !isPrivateHost(address)

const notPublic = () => new Error('Not a public https server')
