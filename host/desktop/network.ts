import { networkInterfaces } from 'node:os'
import { setInterval as every } from 'node:timers/promises'
import type { ConnectionKind, Network } from '../../device/network.ts'

export const network: Network = {
  async follow(onChange, signal) {
    let known: string | undefined
    const look = () => {
      const connections = readConnections()
      const text = JSON.stringify(connections)
      if (text === known) return
      known = text
      onChange([...new Set(connections.map(({ kind }) => kind))])
    }
    signal.throwIfAborted()
    look()
    // Node tells nobody when a network comes or goes.
    for await (const _ of every(pause, undefined, { signal, ref: false })) look()
  },
  localAddress: async () => readConnections()[0]?.addresses[0] ?? '',
}

/** In milliseconds. */
const pause = 1000

interface Connection {
  kind: ConnectionKind
  /** IPv4 first. */
  addresses: string[]
}

/** Those that lead somewhere, in the order of their kinds. */
function readConnections(): Connection[] {
  const connections = Object.entries(networkInterfaces()).map(([name, addresses = []]) => ({
    kind: kindOf(name),
    addresses: addresses
      .filter(({ internal, address }) => !internal && !isMadeUp.test(address))
      .sort((one, other) => one.family.localeCompare(other.family))
      .map(({ address }) => address),
  }))
  return kinds.flatMap((kind) =>
    connections.filter((connection) => connection.kind === kind && connection.addresses.length > 0),
  )
}

/** An interface that nobody gave an address takes one like these. */
const isMadeUp = /^(169\.254\.|fe80:)/

/** What systems call their interfaces. On a Mac, Wi-Fi has the name of a cable. */
const names: Partial<Record<ConnectionKind, RegExp>> = {
  wifi: /^(wl|wi-?fi)/i,
  ethernet: /^(en|em|eth)/i,
  mobile: /^ww/i,
  vpn: /^(tun|tap|utun|wg|ppp|ipsec|tailscale)/i,
}
const kinds: ConnectionKind[] = ['wifi', 'ethernet', 'mobile', 'vpn', 'other']
const kindOf = (name: string) => kinds.find((kind) => names[kind]?.test(name)) ?? 'other'
