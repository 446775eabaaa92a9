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
    // Node has no event for a change of networks.
    for await (const _ of every(pollIntervalMs, undefined, { signal, ref: false })) look()
  },
  localAddress: async () => readConnections()[0]?.addresses[0] ?? '',
}

const pollIntervalMs = 1000

interface Connection {
  kind: ConnectionKind
  /** IPv4 addresses come first. */
  addresses: string[]
}

/** The connections that have a usable address, in the order of `kinds`. */
function readConnections(): Connection[] {
  const connections = Object.entries(networkInterfaces()).map(([name, addresses = []]) => ({
    kind: kindOf(name),
    addresses: addresses
      .filter(({ internal, address }) => !internal && !isLinkLocal.test(address))
      .sort((one, other) => one.family.localeCompare(other.family))
      .map(({ address }) => address),
  }))
  return kinds.flatMap((kind) =>
    connections.filter((connection) => connection.kind === kind && connection.addresses.length > 0),
  )
}

/** An interface that is given no address takes a link-local one. */
const isLinkLocal = /^(169\.254\.|fe80:)/

/** The names of network interfaces by kind. On a Mac, Wi-Fi is named like Ethernet. */
const names: Partial<Record<ConnectionKind, RegExp>> = {
  wifi: /^(wl|wi-?fi)/i,
  ethernet: /^(en|em|eth)/i,
  mobile: /^ww/i,
  vpn: /^(tun|tap|utun|wg|ppp|ipsec|tailscale)/i,
}
const kinds: ConnectionKind[] = ['wifi', 'ethernet', 'mobile', 'vpn', 'other']
const kindOf = (name: string) => kinds.find((kind) => names[kind]?.test(name)) ?? 'other'
