import { closeSync, openSync, readSync } from 'node:fs'
import type { Socket } from 'node:net'
import { endianness } from 'node:os'
import { parseAddress } from '../core/rules/address.ts'
import { pauses } from './pauses.ts'

export type SocketAddresses = Pick<
  Socket,
  'remoteAddress' | 'remotePort' | 'localAddress' | 'localPort'
>

/**
 * Finds the clients' sockets of accepted connections in the kernel's tables. The keys are the names that these have in
 * /proc/<pid>/fd. Clients on other machines are left out.
 */
export async function findPeers(
  clients: readonly SocketAddresses[],
): Promise<Map<string, SocketAddresses>> {
  const peers = new Map<string, SocketAddresses>()
  for (const { file, bytes } of tables) {
    const found = new Set(peers.values())
    const left = clients.filter((client) => !found.has(client))
    const wanted = new Map(left.map((client) => [rowOf(client, bytes), client]))
    if (wanted.size === 0) break
    for await (const page of pagesOf(file)) {
      for (const [, ends = '', inode] of page.matchAll(openRow)) {
        const client = wanted.get(ends)
        if (client) peers.set(`socket:[${inode}]`, client)
        wanted.delete(ends)
      }
      if (wanted.size === 0) break
    }
  }
  return peers
}

/** A client may connect to an IPv4 address with an IPv6 socket, which is in the second table. */
const tables = [
  { file: '/proc/net/tcp', bytes: 4 },
  { file: '/proc/net/tcp6', bytes: 16 },
]

/** Matches the rows of open sockets. Closed ones have the inode 0. */
const openRow = /: (\w+:\w+ \w+:\w+) \w\w \S+ \S+ \S+ +\d+ +\d+ ([1-9]\d*)/g

/** The row's addresses as the client's socket has them: its own first. */
function rowOf(
  { remoteAddress, remotePort, localAddress, localPort }: SocketAddresses,
  bytes: number,
) {
  return `${endOf(remoteAddress, remotePort, bytes)} ${endOf(localAddress, localPort, bytes)}`
}

function endOf(text = '', port = 0, bytes: number): string {
  const { bits = 32, value = 0n } = parseAddress(text) ?? {}
  const whole = bits < bytes * 8 ? value | (0xffffn << 32n) : value
  const words = Buffer.from(whole.toString(16).padStart(Math.max(bytes * 2, bits / 4), '0'), 'hex')
  if (endianness() === 'LE') words.swap32()
  return `${words.toString('hex')}:${port.toString(16).padStart(4, '0')}`.toUpperCase()
}

/** Reads a table in parts of whole rows. The kernel creates them on demand, so it pays to stop early. */
async function* pagesOf(file: string): AsyncGenerator<string> {
  const table = openSync(file, 'r')
  try {
    const pause = pauses()
    const page = Buffer.allocUnsafe(64 * 1024)
    for (let length = readSync(table, page); length > 0; length = readSync(table, page)) {
      yield page.toString('latin1', 0, length)
      await pause()
    }
  } finally {
    closeSync(table)
  }
}
